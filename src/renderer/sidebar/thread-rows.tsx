import { type ComponentProps, memo } from 'react';
import { shallow } from 'zustand/shallow';
import { useMeantClicks } from '../components/ui/clicks/use-meant-clicks';
import { relativeTimeShort } from '../components/ui/format-ago';
import { useStore } from '../store/app-store';
import { useVornStore } from '../store/session/session-scope';
import { selectIdInView, type WorkspaceRow } from '../store/sidebar/workspace-rows';
import { ThreadRow } from './thread-row';

const ROW_PX = 32;

interface ThreadRowsProps {
  label: string;
  rows: readonly WorkspaceRow[];
  /** How many rows another list has above this one. */
  rowsAbove?: number;
  /** Shortcuts by workspace id. */
  hotkeys: ReadonlyMap<string, string>;
  now: Date;
}

/**
 * A list of workspaces. There may be thousands, so the rows subscribe to no store, and the browser draws only parts
 * that are in view.
 */
export function ThreadRows({ label, rows, rowsAbove = 0, hotkeys, now }: ThreadRowsProps) {
  const idInView = useStore(selectIdInView);
  const unread = useVornStore((state) => state.unackedSeqByThread);
  const clicks = useMeantClicks([...Array(rowsAbove).fill(''), ...rows.map(({ workspaceId }) => workspaceId)]);
  if (rows.length === 0) return null;
  const states = rows.map((row) => ({
    ...row,
    isSelected: row.workspaceId === idInView || row.leadThreadId === idInView,
    isUnread: unread.has(row.thread.id),
    hotkey: hotkeys.get(row.workspaceId),
  }));
  return (
    // biome-ignore lint/a11y/useSemanticElements: lists hold their items alone, and no parts
    <div role="list" aria-label={label} {...clicks}>
      {Array.from(inParts(states), ([start, part]) => (
        <Part key={start} rows={part} now={now} />
      ))}
    </div>
  );
}

type RowState = Omit<ComponentProps<typeof ThreadRow>, 'age'>;

/** A list of up to this many rows is a single part. */
const PART_ROWS = 50;

/**
 * Divides the rows into parts, by the id of each part's first row. Ids with a certain ending begin a part wherever they
 * stand. So a row that is added or removed changes only its own part.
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
