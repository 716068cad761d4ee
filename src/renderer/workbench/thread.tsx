/*
 * Shows one thread from top to bottom: transcript, activity line, prompt, queue, and then an
 * editor or a composer. The composer and the queue share a slot key made from the thread's id, and
 * a prompt goes to sendOrQueue with that key. While a queued message is being edited, its editor
 * takes the composer's place. The activity line subscribes to the store by itself, so its frequent
 * changes needn't draw the whole thread again.
 */
import { isUIThreadStateActive, type UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { useMemo } from 'react';
import { useSidePanelKeys } from '../side-panel/use-side-panel-keys';
import { useStore } from '../store/app-store';
import { useQueuedEdits } from '../store/composer/queued-edits';
import { sendOrQueue } from '../store/composer/send-or-queue';
import { useVornStore } from '../store/session/session-scope';
import { useStoreView } from '../store/store-view';
import { selectUIThreadStateFor } from '../store/threads/ui-thread-state';
import { act } from './act';
import { Composer } from './composer';
import { Button } from './controls';
import { Prompt } from './prompt';
import { Queue } from './queue';
import { QueuedEdit } from './queued-edit';
import { Transcript } from './transcript';

interface ThreadProps {
  threadId: string;
  /** The user sees it. */
  isActive: boolean;
  /** The side panel lies over it. */
  isCovered: boolean;
}

export function Thread({ threadId, isActive, isCovered }: ThreadProps) {
  // selectUIThreadStateFor makes a selector for one thread. Memoizing keeps the same selector from
  // render to render until the thread's id changes, so Activity isn't handed a new one each time.
  const selectActivity = useMemo(() => selectUIThreadStateFor(threadId), [threadId]);
  const slot = makeComposerKey('thread', null, threadId);
  const isEditing = useStore((state) => state.editingQueuedId(threadId) !== null);
  useQueuedEdits(threadId, slot);
  useSidePanelKeys(threadId, isActive);
  // The composer counts as active when the thread is on view and no side panel lies over it; the
  // side panel's keys, set up above, need just the first.
  return (
    <section className="flex h-full flex-col gap-2 p-4">
      <Transcript threadId={threadId} />
      <div className="below-toasts flex flex-col gap-2">
        <Activity threadId={threadId} select={selectActivity} />
        <Prompt threadId={threadId} />
        <Queue threadId={threadId} slot={slot} />
        {isEditing ? (
          <QueuedEdit threadId={threadId} slot={slot} />
        ) : (
          <Composer
            slot={slot}
            isActive={isActive && !isCovered}
            onSend={(prompt) => sendOrQueue(threadId, prompt, slot)}
          />
        )}
      </div>
    </section>
  );
}

function Activity({ threadId, select }: { threadId: string; select: ReturnType<typeof selectUIThreadStateFor> }) {
  const activity = useStoreView(select);
  // No entry in the map gives undefined, which isn't taken for a lost connection.
  const isLost = useVornStore((state) => state.threadFeedConnected.get(threadId) === false);
  return (
    <div className="flex gap-2">
      <p role="status" aria-label="Activity" className="text-dim grow">
        {describe(activity)}
        {isLost && ', not connected'}
      </p>
      {isUIThreadStateActive(activity) && <Button name="Stop" onClick={() => act().cancelThread(threadId)} />}
    </div>
  );
}

/**
 * Without a default, an activity type that has no case here would leave the status line empty.
 */
function describe(activity: UIThreadState): string {
  switch (activity.type) {
    case 'stopped':
      // For example, a thread that stopped as 'suspended' shows 'waiting'; any other status is
      // shown under its own name.
      return activity.threadStatus === 'suspended' ? 'waiting' : activity.threadStatus;
    case 'awaiting_user_input':
      return 'waiting for you';
    case 'awaiting_person':
      return `waiting for ${activity.ask.addressee}`;
    case 'running_tool_calls':
      return 'using tools';
    case 'inferencing':
      // The count is part of the text, so the line changes whenever the number of tokens does.
      return `writing, ${activity.tokens} tokens`;
    case 'awaiting_api_response':
      return 'thinking';
  }
}
