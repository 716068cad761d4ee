import { isUIThreadStateActive } from '@vorn/client-core/feed/ui-thread-state';
import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import { useDeferredValue, useLayoutEffect, useMemo, useRef } from 'react';
import { useDragReorder } from '../../components/ui/scrolling/use-drag-reorder';
import { useWithWindow } from '../../components/ui/use-window';
import { useStore } from '../../store/app-store';
import { removeQueued, startEditingQueued } from '../../store/composer/queued-edits';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { useStoreView } from '../../store/store-view';
import { selectActivityFor } from '../../store/threads/thread-activity';
import { type QueueActions, QueuedRow } from './queued-row';
import { useTrayFocus } from './use-tray-focus';

/** The height of a row and the gap below it. */
const ROW_PITCH_PX = 34;
/** A longer list scrolls. */
const VISIBLE_ROWS = 4;
/** The height that all but the queue needs, for the conversation above all. In a low window, fewer rows show. */
const ROOM_FOR_OTHERS_PX = 378;
const ROOM_FOR_ATTACHMENTS_PX = 48;
/** Rows that are drawn at once. The others follow. */
const FIRST_ROWS = 10;

/** The messages that wait until the agent is ready, in the order in which it takes them. */
export function QueuedMessagesTray({ threadId, slot }: { threadId: string; slot: string }) {
  const session = useSessionStore();
  const rows = useVornStore((state) => selectQueuedMessages(state, threadId));
  const editingId = useStore((state) => state.editingQueuedId(threadId));
  const activity = useStoreView(useMemo(() => selectActivityFor(threadId), [threadId]));
  const threadActive = isUIThreadStateActive(activity);
  const isPaused = activity.type === 'stopped' && activity.threadStatus === 'cancelled';

  const hasAttachments = useStore((state) => slot in state.attachedFilesBySlot);
  const room = useWithWindow(() => {
    const free = innerHeight - ROOM_FOR_OTHERS_PX - (hasAttachments ? ROOM_FOR_ATTACHMENTS_PX : 0);
    return Math.min(Math.max(Math.floor(free / ROW_PITCH_PX), 1), VISIBLE_ROWS);
  });

  // Messages that were steered stay at the top: the agent takes them first.
  const movable = rows.flatMap(({ id, steered_at }) => (steered_at === null ? id : []));
  const reorder = (id: string, targetId: string | undefined) =>
    targetId && void session.getState().reorderQueuedMessages(threadId, id, targetId);
  const { draggingId, beginDrag, styleFor } = useDragReorder({
    ids: movable,
    itemSize: ROW_PITCH_PX,
    axis: 'y',
    onReorder: reorder,
  });

  // In a long queue, the rows out of view are drawn when the browser has time.
  const limit = useDeferredValue(rows.length > FIRST_ROWS ? Number.POSITIVE_INFINITY : FIRST_ROWS);

  const list = useRef<HTMLOListElement>(null);
  const focusProps = useTrayFocus(list);

  // A new message comes last, and may be out of view.
  const countBefore = useRef(rows.length);
  useLayoutEffect(() => {
    const hasJoined = countBefore.current > 0 && rows.length > countBefore.current;
    if (hasJoined && !list.current?.matches(':hover')) list.current?.scrollTo(0, list.current.scrollHeight);
    countBefore.current = rows.length;
  }, [rows.length]);

  const latest = useRef({ movable, reorder, beginDrag });
  useLayoutEffect(() => {
    latest.current = { movable, reorder, beginDrag };
  });
  const actions = useMemo<QueueActions>(
    () => ({
      edit: (message) => void startEditingQueued(threadId, slot, message),
      steer: (id) => void session.getState().steerQueuedMessage(threadId, id),
      remove: (id) => void removeQueued(threadId, slot, id),
      move: (id, by) => latest.current.reorder(id, latest.current.movable[latest.current.movable.indexOf(id) + by]),
      beginDrag: (id, press) => latest.current.beginDrag(id, press),
    }),
    [threadId, slot, session],
  );

  if (rows.length === 0) return null;
  return (
    <div
      role="none"
      {...focusProps}
      onMouseDown={(press) => press.preventDefault()} // the composer keeps the focus
      className="flex min-h-15 w-full shrink-999 flex-col pb-1.5"
    >
      <p className="text-small text-dim shrink-0 px-2 pb-1">
        {isPaused ? 'Paused ⏎ to Resume' : `${rows.length} Queued ⏎ to Steer`}
      </p>
      <ol
        ref={list}
        aria-label="Queue"
        style={{ maxHeight: room * ROW_PITCH_PX }}
        className={`flex flex-col gap-0.5 overflow-y-auto [--scroll-mask-feather:12px] ${draggingId === null ? 'scroll-mask-b' : ''}`}
      >
        {rows.slice(0, limit).map((message) => (
          <li key={message.id} data-message={message.id} style={styleFor(message.id)} className="relative shrink-0">
            <QueuedRow
              message={message}
              isEditing={message.id === editingId}
              threadActive={threadActive}
              isDragged={message.id === draggingId}
              actions={actions}
            />
          </li>
        ))}
      </ol>
    </div>
  );
}
