/*
 * Draws the lower part of a thread: a status line for screen readers, the queued messages, and
 * below them either the editor of a queued message or the composer. One slot key, made from the
 * thread's id, is shared by the queue, the editor, the composer and the hook for queued edits, so
 * they must all be given the same one.
 */
import { isUIThreadStateActive, type UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { useStore } from '../store/app-store';
import { useQueuedEdits } from '../store/composer/queued-edits';
import { useVornStore } from '../store/session/session-scope';
import { act } from './act';
import { Composer } from './composer';
import { Button } from './controls';
import { Queue } from './queue';
import { QueuedEdit } from './queued-edit';

interface ThreadComposerProps {
  threadId: string;
  /**
   * Handed in by the parent; the status text and the Stop button both follow from it.
   */
  state: UIThreadState;
  /** The user sees it. */
  isActive: boolean;
}

/** What the user says next. */
export function ThreadComposer({ threadId, state, isActive }: ThreadComposerProps) {
  const slot = makeComposerKey('thread', null, threadId);
  const isEditing = useStore((app) => app.editingQueuedId(threadId) !== null);
  // Compared with false on purpose: a thread with no entry in the map gives undefined and isn't
  // reported as disconnected.
  const isLost = useVornStore((domain) => domain.threadFeedConnected.get(threadId) === false);
  useQueuedEdits(threadId, slot);
  return (
    <div className="below-toasts flex flex-col gap-2">
      <p role="status" aria-label="Activity" className="sr-only">
        {describe(state)}
        {isLost && ', not connected'}
      </p>
      <Queue threadId={threadId} slot={slot} />
      {isEditing ? (
        <QueuedEdit threadId={threadId} slot={slot} />
      ) : (
        <div className="flex gap-2">
          <div className="min-w-0 grow">
            <Composer slot={slot} isActive={isActive} onSend={() => {}} />
          </div>
          {isUIThreadStateActive(state) && <Button name="Stop" onClick={() => act().cancelThread(threadId)} />}
        </div>
      )}
    </div>
  );
}

/**
 * The switch has no default, so a new activity type needs a case here to have any text.
 */
function describe(activity: UIThreadState): string {
  switch (activity.type) {
    case 'stopped':
      // A stopped thread shows its status as it is, except that 'suspended' reads 'waiting'.
      return activity.threadStatus === 'suspended' ? 'waiting' : activity.threadStatus;
    case 'awaiting_user_input':
      return 'waiting for you';
    case 'awaiting_person':
      return `waiting for ${activity.ask.addressee}`;
    case 'running_tool_calls':
      return 'using tools';
    case 'inferencing':
      return 'writing';
    case 'awaiting_api_response':
      return 'thinking';
  }
}
