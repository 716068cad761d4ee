/** A piece of a long text, for keeps. A mere slice would keep the whole text in memory. */
export const copyPiece = (text: string, from: number, to: number): string => structuredClone(text.slice(from, to));
