import { beginningOf } from '@vorn/gateway-api/cut-short';

const TITLE_MAX = 50;
const ELLIPSIS = '...';

/** Returns a thread's first words, which are its title until the service has found a better one. */
export function titleFromPrompt(prompt: string): string {
  if (prompt.length > TITLE_MAX) return beginningOf(prompt, TITLE_MAX - ELLIPSIS.length) + ELLIPSIS;
  return prompt || 'New thread';
}
