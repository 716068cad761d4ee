import type { VThread } from '@vorn/gateway-api/thread';

/** Those with the text in their title or first message. Spaces alone look for nothing. */
export function threadsWith(query: string, threads: readonly VThread[]): readonly VThread[] {
  if (!query.trim()) return threads;
  const wanted = query.toLowerCase();
  return threads.filter(
    ({ title, prompt }) => title?.toLowerCase().includes(wanted) || prompt.toLowerCase().includes(wanted),
  );
}
