import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';

/** A thread's queued messages. Functions that change nothing return the same list. */
export type QueueTray = readonly QueuedMessageInfo[];

/** Where a queued message goes: beside another one. */
type QueueAnchor = { before: string } | { after: string };

/** A change of a thread's queue that shows before the gateway has confirmed it. */
export type TrayPatch =
  | { kind: 'insert'; row: QueuedMessageInfo }
  | { kind: 'steer'; id: string; steeredAt: string }
  | { kind: 'edit'; id: string; text: string }
  | { kind: 'remove'; id: string }
  | { kind: 'reorder'; activeId: string; anchor: QueueAnchor };

const isSteered = (row: QueuedMessageInfo) => row.steered_at !== null;
const timeOf = (iso: string | null) => (iso ? Date.parse(iso) : 0);

/** Sorts the messages as the agent takes them: steered ones in the order in which they were steered, then the others. */
export function drainOrder(tray: QueueTray): QueueTray {
  return [
    ...tray.filter(isSteered).sort((a, b) => timeOf(a.steered_at) - timeOf(b.steered_at)),
    ...tray.filter((row) => !isSteered(row)).sort((a, b) => a.sort_key - b.sort_key),
  ];
}

/** Whether the incoming version replaces the stored one: the later one wins, or the incoming one if the times are equal. */
function lwwWins(incoming: QueuedMessageInfo, stored: QueuedMessageInfo) {
  return timeOf(incoming.updated_at) >= timeOf(stored.updated_at);
}

export function upsertQueuedRow(tray: QueueTray, row: QueuedMessageInfo): QueueTray {
  const index = tray.findIndex(({ id }) => id === row.id);
  const stored = tray[index];
  if (!stored) return drainOrder([...tray, row]);
  return lwwWins(row, stored) ? drainOrder(tray.with(index, row)) : tray;
}

/** Returns a time after those of all messages that were steered before, even if they come from a clock that is ahead. */
export function optimisticSteeredAt(tray: QueueTray, now: number): string {
  const latest = Math.max(...tray.filter(isSteered).map((row) => timeOf(row.steered_at)));
  return new Date(Math.max(now, latest + 1)).toISOString();
}

export interface NewQueuedMessage extends Partial<Pick<QueuedMessageInfo, 'attachments' | 'images'>> {
  id: string;
  text: string;
  steered?: boolean;
}

/** What the tray shows of a new message until the gateway has sent its own row. */
export function optimisticQueuedRow(
  tray: QueueTray,
  { id, text, attachments = [], images = [], steered = false }: NewQueuedMessage,
  now: number,
): QueuedMessageInfo {
  const keys = tray.filter((row) => !isSteered(row)).map((row) => row.sort_key);
  return {
    id,
    text,
    attachments,
    images,
    extra_task_ids: [],
    extra_todo_ids: [],
    state: steered ? 'steered' : 'queued',
    steered_at: steered ? optimisticSteeredAt(tray, now) : null,
    sort_key: Math.max(0, ...keys) + 1,
    locked: false,
    updated_at: null,
  };
}

/** Moves a row among those that are not steered, and redistributes their sort keys, as the gateway does. */
export function placeQueuedRow(tray: QueueTray, id: string, anchor: QueueAnchor): QueueTray {
  const waiting = tray.filter((row) => !isSteered(row));
  const moved = waiting.find((row) => row.id === id);
  const placed = waiting.filter((row) => row !== moved);
  const isBefore = 'before' in anchor;
  const place = placed.findIndex((row) => row.id === (isBefore ? anchor.before : anchor.after));
  if (!moved || place < 0) return tray;
  placed.splice(isBefore ? place : place + 1, 0, moved);
  if (placed.every((row, index) => row === waiting[index])) return tray;
  const keys = waiting.map((row) => row.sort_key).sort((a, b) => a - b);
  return [
    ...tray.filter(isSteered),
    ...placed.map((row, index) => {
      const sort_key = keys[index] ?? row.sort_key;
      return row.sort_key === sort_key ? row : { ...row, sort_key };
    }),
  ];
}

/** Returns the change for a row that is dragged onto another, whose place it takes. Null when nothing moves. */
export function reorderQueuedRows(tray: QueueTray, activeId: string, overId: string) {
  const indexOf = (id: string) => tray.findIndex((row) => row.id === id);
  const anchor: QueueAnchor = indexOf(overId) > indexOf(activeId) ? { after: overId } : { before: overId };
  return placeQueuedRow(tray, activeId, anchor) === tray ? null : { kind: 'reorder' as const, activeId, anchor };
}

export function applyTrayPatch(tray: QueueTray, patch: TrayPatch): QueueTray {
  switch (patch.kind) {
    case 'insert':
      return tray.some((row) => row.id === patch.row.id) ? tray : drainOrder([...tray, patch.row]);
    case 'steer': {
      const index = tray.findIndex((row) => row.id === patch.id && !isSteered(row));
      const row = tray[index];
      return row ? drainOrder(tray.with(index, { ...row, state: 'steered', steered_at: patch.steeredAt })) : tray;
    }
    case 'edit': {
      const index = tray.findIndex((row) => row.id === patch.id && row.text !== patch.text);
      const row = tray[index];
      return row ? tray.with(index, { ...row, text: patch.text }) : tray;
    }
    case 'remove':
      return tray.some((row) => row.id === patch.id) ? tray.filter((row) => row.id !== patch.id) : tray;
    case 'reorder':
      return placeQueuedRow(tray, patch.activeId, patch.anchor);
  }
}
