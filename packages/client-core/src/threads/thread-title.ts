import type { VThread } from '@vorn/gateway-api/thread';

/** What the sidebar, lists, tabs and the tray call a thread without a title. The side panel says "Untitled chat". */
export const UNTITLED = 'Untitled';

export function threadDisplayTitle(thread: Pick<VThread, 'title'> | undefined): string {
  return thread?.title || UNTITLED;
}
