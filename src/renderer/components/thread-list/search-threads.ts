import type { VThread } from '@vorn/gateway-api/thread';
import { escapePattern } from '../ui/escape-pattern';

/** Returns the threads with the text in their title or first message. A query of only spaces finds all. */
export function threadsWith(query: string, threads: readonly VThread[]): readonly VThread[] {
  if (!query.trim()) return threads;
  // Case is ignored by the expression: thousands of messages in lower case would be megabytes of garbage at each
  // letter.
  const wanted = new RegExp(escapePattern(query), 'i');
  return threads.filter(({ title, prompt }) => (title !== null && wanted.test(title)) || wanted.test(prompt));
}
