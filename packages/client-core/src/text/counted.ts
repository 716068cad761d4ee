/** Returns the count with its noun, as in "1 thread" and "2 threads". */
export const counted = (count: number, noun: string) => `${count} ${noun}${count === 1 ? '' : 's'}`;
