/**
 * The queued messages whose editing this window gave up, while the gateway may still show them locked. An idle composer
 * takes up a locked message as an edit that was left behind, except these.
 */
const released = new Set<string>();

const pair = (threadId: string, messageId: string) => `${threadId} ${messageId}`;

export const markReleasedEdit = (threadId: string, messageId: string) => void released.add(pair(threadId, messageId));
export const unmarkReleasedEdit = (threadId: string, messageId: string) =>
  void released.delete(pair(threadId, messageId));
export const isReleasedEdit = (threadId: string, messageId: string) => released.has(pair(threadId, messageId));
