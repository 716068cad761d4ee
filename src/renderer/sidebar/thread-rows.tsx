import { type ComponentProps, memo } from 'react';
import { shallow } from 'zustand/shallow';
import { relativeTimeShort } from '../components/ui/format-ago';
import { useStore } from '../store/app-store';
import { useVornStore } from '../store/session/session-scope';
import { selectIdInView, type WorkspaceRow } from '../store/sidebar/workspace-rows';
import { ThreadRow } from './thread-row';

const ROW_PX = 32;

interface ThreadRowsProps {
  label: string;
  rows: readonly WorkspaceRow[];
  /** By workspace id. */
  hotkeys: ReadonlyMap<string, string>;
  now: Date;
}

/** There may be thousands, so they subscribe to nothing themselves, and stand in parts of which few are drawn. */
export function ThreadRows({ label, rows, hotkeys, now }: ThreadRowsProps) {
  const idInView = useStore(selectIdInView);
  const unread = useVornStore((state) => state.unackedSeqByThread);
  if (rows.length === 0) return null;
  const states = rows.map((row) => ({
    ...row,
    isSelected: row.workspaceId === idInView || row.leadThreadId === idInView,
    isUnread: unread.has(row.thread.id),
    hotkey: hotkeys.get(row.workspaceId),
  }));
  return (
    // biome-ignore lint/a11y/useSemanticElements: lists hold their items alone, and no parts
    <div role="list" aria-label={label}>
      {Array.from(inParts(states), ([start, part]) => (
        <Part key={start} rows={part} now={now} />
      ))}
    </div>
  );
}

type RowState = Omit<ComponentProps<typeof ThreadRow>, 'age'>;

/** A list that is not longer stays in one part. */
const PART_ROWS = 50;

/**
 * By their starts. These are at ids that end so, wherever they stand: a row that comes in or goes changes one part, and
 * the others stay as they are.
 */
function inParts(rows: readonly RowState[]): ReadonlyMap<string, readonly RowState[]> {
  if (rows.length <= PART_ROWS) return new Map([['', rows]]);
  const parts = new Map<string, RowState[]>();
  let start = '';
  for (const row of rows) {
    if (/[0-7]1$/.test(row.workspaceId)) start = row.workspaceId;
    const part = parts.get(start);
    if (part) part.push(row);
    else parts.set(start, [row]);
  }
  return parts;
}

interface PartProps {
  rows: readonly RowState[];
  now: Date;
}

const Part = memo(
  ({ rows, now }: PartProps) => (
    <div style={{ containIntrinsicHeight: `auto ${rows.length * ROW_PX}px` }} className="[content-visibility:auto]">
      {rows.map((row) => (
        <ThreadRow key={row.workspaceId} {...row} age={relativeTimeShort(row.thread.lastInteractionAt, now)} />
      ))}
    </div>
  ),
  (before, after) =>
    before.now === after.now &&
    before.rows.length === after.rows.length &&
    before.rows.every((row, index) => shallow(row, after.rows[index])),
);
