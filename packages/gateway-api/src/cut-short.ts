/** More than a notice or a tooltip has room for. */
const MAX_CHARS = 500;

/** For names and reasons that come from outside: one of a megabyte, drawn in a single line, would freeze the window. */
export const cutShort = (text: string) => (text.length > MAX_CHARS ? `${text.slice(0, MAX_CHARS)}…` : text);
