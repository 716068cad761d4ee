/** The length at which texts are cut. Notices and tooltips have room for less. */
const MAX_CHARS = 500;

/** Cuts names and reasons that come from outside. A text of a megabyte, drawn on one line, would freeze the window. */
export const cutShort = (text: string) => (text.length > MAX_CHARS ? `${text.slice(0, MAX_CHARS)}…` : text);
