import type { VThread } from '@vorn/gateway-api/thread';
import { escapePattern } from '../ui/escape-pattern';

/** Those with the text in their title or first message. Spaces alone look for nothing. */
export function threadsWith(query: string, threads: readonly VThread[]): readonly VThread[] {
  if (!query.trim()) return threads;
  // Thousands of messages in lower case would be megabytes of garbage at each letter.
  const wanted = new RegExp(escapePattern(query), 'i');
  return threads.filter(({ title, prompt }) => (title !== null && wanted.test(title)) || wanted.test(prompt));
}
