import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';

/** Where a queued message goes: beside another one. */
export type QueueAnchor = { before: string } | { after: string };

/** A change of a thread's queue that shows before the gateway has confirmed it. */
export type TrayPatch =
  | { kind: 'insert'; row: QueuedMessageInfo }
  | { kind: 'steer'; id: string; steeredAt: string }
  | { kind: 'edit'; id: string; text: string }
  | { kind: 'remove'; id: string }
  | { kind: 'reorder'; activeId: string; anchor: QueueAnchor };
