import { areSame } from '@vorn/client-core/store/are-same';
import { threadDisplayTitle } from '@vorn/client-core/threads/thread-title';
import type { VDevice } from '@vorn/gateway-api/devices';
import type { VThread } from '@vorn/gateway-api/thread';
import { deviceTitle } from '@vorn/toolbox-protocol/device-display';
import { type MouseEvent, memo, useDeferredValue, useEffect, useId, useMemo } from 'react';
import { shallow } from 'zustand/shallow';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { useStableSelector } from '../../store/stable-selector';
import { circleItemFor, type DeviceCircleItem } from '../ui/device-circles/circle-items';
import { relativeTimeShort } from '../ui/format-ago';
import { ContextMenu } from '../ui/menus/context-menu';
import { SectionDivider } from '../ui/page/section-divider';
import { beginsPart, cutAt } from '../ui/row-parts';
import { useDrawnPart } from '../ui/scrolling/use-drawn-part';
import { useMinute } from '../ui/use-minute';
import { Grid, GridGroup } from './grid';
import { ProjectThreadRow, ROW_PX, RowScope } from './project-thread-row';
import type { ThreadTimeGroup } from './thread-time-groups';
import { useRowClicks } from './use-row-clicks';
import { useRowKeys } from './use-row-keys';
import { useRowTicks } from './use-row-ticks';

interface ThreadRowListProps {
  /** Groups as `groupThreadsByTime` returns them. */
  groups: readonly ThreadTimeGroup[];
  /** "restore" is for archived threads. A click on one of these only ticks it. */
  variant?: 'archive' | 'restore';
  /** Shown when there are no threads. */
  emptyText: string;
  onOpen?(thread: VThread): void;
  /** What a row's button does. By default, it archives or restores the thread. */
  onArchive?(thread: VThread): void;
}

/** A list of threads to open and to tick. When it is unmounted, no thread is ticked any more. */
export function ThreadRowList({ groups, variant = 'archive', emptyText, onOpen, onArchive }: ThreadRowListProps) {
  const isArchive = variant === 'archive';
  const listId = useId();
  /** Deferred, since hundreds may be ticked at once: the list shows that as soon as the window has time. */
  const shownTicks = useDeferredValue(useStore((state) => state.checkedThreadIds));
  const unread = useVornStore((state) => state.unackedSeqByThread);
  const devices = useVornStore(useStableSelector((state) => state.devices.map(toOrb)));
  const models = useVornStore((state) => state.availableModels);
  const now = useMinute();
  useEffect(() => {
    const { clearCheckedThreads } = useStore.getState();
    clearCheckedThreads();
    return clearCheckedThreads;
  }, []);

  const threads = useMemo(() => groups.flatMap((group) => group.threads), [groups]);
  const sections = useMemo(
    () => groups.map(({ label, threads }) => ({ label, parts: cutAt(threads, ({ id }) => beginsPart(id)) })),
    [groups],
  );
  const { archiveThread, restoreThread } = useStore.getState();
  const archive = onArchive ?? (({ id }: VThread) => void (isArchive ? archiveThread(id) : restoreThread(id)));

  const { toggleCheck, checkRange } = useRowTicks(threads, isArchive);
  const { currentId, setCurrentId, ...keyArea } = useRowKeys({
    threads,
    onEnter: (thread) => (isArchive ? onOpen?.(thread) : toggleCheck(thread.id, { shiftKey: false })),
    onToggleCheck: toggleCheck,
    onExtend: checkRange,
  });
  const { actions, contextMenu, hideContextMenu, menuThreadId } = useRowClicks({
    isArchive,
    onOpen,
    archive,
    toggleCheck,
    setCurrentId,
  });
  const scope = useMemo(
    () => ({
      variant,
      devices: new Map(devices.map((device) => [device.id, device])),
      modelNames: new Map(models.map(({ modelId, name }) => [modelId, name])),
      actions,
    }),
    [variant, devices, models, actions],
  );

  if (threads.length === 0) return <p className="text-normal text-muted py-8 text-center text-balance">{emptyText}</p>;
  const elementIdOf = (threadId: string) => `${listId}${threadId}`;
  const isTicked = (thread: VThread | undefined) => thread !== undefined && shownTicks.has(thread.id);
  const marksOf = ({ id }: VThread) =>
    (shownTicks.has(id) ? TICKED : 0) |
    (unread.has(id) ? UNREAD : 0) |
    (id === currentId ? CURRENT : 0) |
    (id === menuThreadId ? HAS_MENU : 0);
  return (
    <RowScope value={scope}>
      <Grid
        aria-label="Threads"
        aria-activedescendant={currentId === null ? undefined : elementIdOf(currentId)}
        {...keyArea}
        onContextMenu={(event) => {
          const row =
            event.target === event.currentTarget && currentId && document.getElementById(elementIdOf(currentId));
          if (row) openMenuAt(row, event); // the menu key opens the menu of the focused element, which is the list
        }}
      >
        {sections.map(({ label, parts }) => (
          <GridGroup key={label} aria-label={label}>
            <SectionDivider label={label} />
            {parts.map((members, index) => (
              <Part
                key={keyOf(members)}
                listId={listId}
                threads={members}
                marks={members.map(marksOf)}
                isTickedAbove={isTicked(parts[index - 1]?.at(-1))}
                isTickedBelow={isTicked(parts[index + 1]?.[0])}
                now={now}
              />
            ))}
          </GridGroup>
        ))}
      </Grid>
      {contextMenu && <ContextMenu {...contextMenu} onClose={hideContextMenu} />}
    </RowScope>
  );
}

const toOrb = (device: VDevice): DeviceCircleItem => ({
  ...circleItemFor(device),
  title: deviceTitle(device),
});

function openMenuAt(row: Element, event: MouseEvent) {
  event.preventDefault();
  const { left, bottom } = row.getBoundingClientRect();
  const at = { clientX: left + ROW_PX, clientY: bottom - 4 };
  row.dispatchEvent(new window.MouseEvent('contextmenu', { ...at, bubbles: true, cancelable: true }));
}

/** Returns the key of a part. It stays the same when rows are added above the part. */
function keyOf([first]: readonly VThread[]) {
  return first && beginsPart(first.id) ? first.id : 'first';
}

// What a row shows besides its thread, as flags in one number: a list compares thousands of them at each change.
const TICKED = 1;
const UNREAD = 2;
const CURRENT = 4;
const HAS_MENU = 8;

interface PartProps {
  listId: string;
  threads: readonly VThread[];
  /** The flags of each thread. */
  marks: readonly number[];
  isTickedAbove: boolean;
  isTickedBelow: boolean;
  now: Date;
}

const Part = memo(
  function Part({ listId, threads, marks, isTickedAbove, isTickedBelow, now }: PartProps) {
    const [part, drawn] = useDrawnPart();
    const has = (index: number, mark: number) => (Number(marks[index]) & mark) !== 0;
    const isTicked = (index: number) =>
      index < 0 ? isTickedAbove : index === threads.length ? isTickedBelow : has(index, TICKED);
    // The keys may have jumped to a row that has not been near the view.
    const isDrawn = drawn === 'all' || marks.some((_, index) => has(index, CURRENT));
    return (
      <div ref={part} style={{ height: threads.length * ROW_PX }} className="[content-visibility:auto]">
        {isDrawn ? (
          threads.map((thread, index) => (
            <ProjectThreadRow
              key={thread.id}
              id={`${listId}${thread.id}`}
              thread={thread}
              age={relativeTimeShort(thread.lastInteractionAt, now)}
              isUnread={has(index, UNREAD)}
              isChecked={isTicked(index)}
              prevChecked={isTicked(index) && isTicked(index - 1)}
              nextChecked={isTicked(index) && isTicked(index + 1)}
              isCurrent={has(index, CURRENT)}
              hasMenu={has(index, HAS_MENU)}
            />
          ))
        ) : (
          // The names in one text, since a search may change thousands of them at once.
          <p style={{ lineHeight: `${ROW_PX}px` }} className="overflow-hidden whitespace-pre">
            {drawn === 'names' && threads.map((thread) => threadDisplayTitle(thread).replace(/\s+/g, ' ')).join('\n')}
          </p>
        )}
      </div>
    );
  },
  ({ threads, marks, ...before }, after) =>
    areSame(threads, after.threads) && areSame(marks, after.marks) && shallow({ ...after, ...before }, after),
);
