import { isUIThreadStateActive } from '@vorn/client-core/feed/ui-thread-state';
import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import { useDeferredValue, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { useMeantClicks } from '../../components/ui/clicks/use-meant-clicks';
import { useDragReorder } from '../../components/ui/scrolling/use-drag-reorder';
import { useScrollMask } from '../../components/ui/scrolling/use-scroll-mask';
import { useStore } from '../../store/app-store';
import { removeQueued, startEditingQueued } from '../../store/composer/queued-edits';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { useStoreView } from '../../store/store-view';
import { selectActivityFor } from '../../store/threads/ui-thread-state';
import { type QueueActions, QueuedRow } from './queued-row';
import { useSteadyPlaces, withMoved } from './use-steady-places';
import { useTrayFocus } from './use-tray-focus';

/** The height of a row and the gap below it. */
const ROW_PITCH_PX = 34;
/** A longer list scrolls. */
const VISIBLE_ROWS = 4;
/** Rows that are drawn at once. The others follow. */
const FIRST_ROWS = 10;

const isMovable = (row: QueuedMessageInfo | undefined) => row?.steered_at === null;

/** The messages that wait until the agent is ready, in the order in which it takes them. */
export function QueuedMessagesTray({ threadId, slot }: { threadId: string; slot: string }) {
  const session = useSessionStore();
  const rows = useVornStore((state) => selectQueuedMessages(state, threadId));
  const editingId = useStore((state) => state.editingQueuedId(threadId));
  const activity = useStoreView(useMemo(() => selectActivityFor(threadId), [threadId]));
  const threadActive = isUIThreadStateActive(activity);
  const isPaused = activity.type === 'stopped' && activity.threadStatus === 'cancelled';

  const byId = useMemo(() => new Map(rows.map((row) => [row.id, row])), [rows]);
  const { places, hold, letGo, move } = useSteadyPlaces(
    useMemo(() => [...byId.keys()], [byId]),
    VISIBLE_ROWS,
  );
  // Messages that were steered stay at the top: the agent takes them first.
  const firstMovable = places.findIndex((id) => isMovable(byId.get(id)));
  const reorder = (id: string, place: number) => {
    const to = Math.min(Math.max(place, firstMovable), places.length - 1);
    const movable = places.filter((other) => isMovable(byId.get(other)));
    const order = withMoved(places, id, to).filter((other) => movable.includes(other));
    const targetId = movable[order.indexOf(id)];
    move(id, to);
    if (targetId && targetId !== id) void session.getState().reorderQueuedMessages(threadId, id, targetId);
  };
  const { draggingId, beginDrag, styleFor } = useDragReorder({
    ids: firstMovable < 0 ? [] : places.slice(firstMovable),
    itemSize: ROW_PITCH_PX,
    axis: 'y',
    onReorder: (id, targetId) => reorder(id, places.indexOf(targetId)),
  });

  // In a long queue, the rows out of view are drawn when the browser has time.
  const limit = useDeferredValue(places.length > FIRST_ROWS ? Number.POSITIVE_INFINITY : FIRST_ROWS);

  const tray = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLOListElement>(null);
  useScrollMask(list);
  const focusProps = useTrayFocus(list);
  const clickProps = useMeantClicks(places);
  useEffect(() => {
    if (draggingId === null && !tray.current?.matches(':hover')) letGo();
  }, [draggingId, letGo]);

  // A new message comes last, and may be out of view.
  const countBefore = useRef(places.length);
  useLayoutEffect(() => {
    const hasJoined = countBefore.current > 0 && places.length > countBefore.current;
    if (hasJoined && !tray.current?.matches(':hover')) list.current?.scrollTo(0, list.current.scrollHeight);
    countBefore.current = places.length;
  }, [places.length]);

  const latest = useRef({ places, reorder, beginDrag });
  useLayoutEffect(() => {
    latest.current = { places, reorder, beginDrag };
  });
  const actions = useMemo<QueueActions>(
    () => ({
      edit: (message) => void startEditingQueued(threadId, slot, message),
      steer: (id) => void session.getState().steerQueuedMessage(threadId, id),
      remove: (id) => void removeQueued(threadId, slot, id),
      move: (id, by) => latest.current.reorder(id, latest.current.places.indexOf(id) + by),
      beginDrag: (id, press) => latest.current.beginDrag(id, press),
    }),
    [threadId, slot, session],
  );

  if (places.length === 0) return null;
  return (
    <div
      ref={tray}
      role="none"
      {...focusProps}
      {...clickProps}
      onPointerOver={hold}
      onPointerLeave={() => draggingId === null && letGo()}
      onMouseDown={(press) => press.preventDefault()} // the composer keeps the focus
      className="flex min-h-15 w-full shrink-999 flex-col pb-1.5"
    >
      <p className="text-small text-dim shrink-0 px-2 pb-1">
        {isPaused ? 'Paused ⏎ to Resume' : `${rows.length} Queued ⏎ to Steer`}
      </p>
      <ol
        ref={list}
        aria-label="Queue"
        style={{ maxHeight: VISIBLE_ROWS * ROW_PITCH_PX }}
        className={`flex flex-col gap-0.5 overflow-y-auto ${draggingId === null ? 'scroll-mask-b' : ''}`}
      >
        {places.slice(0, limit).map((id) => {
          const message = byId.get(id);
          if (!message) return <li key={id} aria-hidden="true" style={styleFor(id)} className="h-row shrink-0" />;
          return (
            <li key={id} data-message={id} data-place={id} style={styleFor(id)} className="relative shrink-0">
              <QueuedRow
                message={message}
                isEditing={id === editingId}
                threadActive={threadActive}
                isDragged={id === draggingId}
                actions={actions}
              />
            </li>
          );
        })}
      </ol>
    </div>
  );
}
