/** The length at which texts are cut. Notices and tooltips have room for less. */
const MAX_CHARS = 500;

/**
 * Cuts texts that may be long, like names and reasons that come from outside. A text of a megabyte, drawn on one line,
 * would freeze the window.
 */
export function cutShort(text: string, maxChars = MAX_CHARS): string {
  return text.length > maxChars ? `${beginningOf(text, maxChars)}…` : text;
}

/** Returns the first letters of a text, without half of a character at the end, like half of an emoji. */
export const beginningOf = (text: string, length: number) => text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
