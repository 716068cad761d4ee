const TITLE_MAX = 50;
const ELLIPSIS = '...';

/** Returns a thread's first words, which are its title until the service has found a better one. */
export function titleFromPrompt(prompt: string): string {
  if (prompt === '') return 'New thread';
  if (prompt.length <= TITLE_MAX) return prompt;
  // Some characters, as a reader sees them, are many code units long: an emoji, a letter with its accents.
  const start = prompt.slice(0, TITLE_MAX);
  const characters = new Intl.Segmenter(undefined, { granularity: 'grapheme' }).segment(start);
  return start.slice(0, characters.containing(TITLE_MAX - ELLIPSIS.length)?.index) + ELLIPSIS;
}
