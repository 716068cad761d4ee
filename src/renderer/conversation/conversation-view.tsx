import { isUIThreadStateCancellable, type UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import type { ToolCallIntent } from '@vorn/gateway-api/thread-event-prompts';
import { memo, useMemo } from 'react';
import { useWindowKeys } from '../keys/use-window-keys';
import { useSessionStore } from '../store/session/session-scope';
import { useStoreView } from '../store/store-view';
import { selectActivityFor, selectUIThreadStateFor } from '../store/threads/thread-activity';
import { ConversationFooter } from './conversation-footer';
import { CallsToAllowContext } from './rows/calls-to-allow';
import { useSendGlide } from './scrolling/use-send-glide';
import { TranscriptPane } from './transcript/transcript-pane';
import { useTranscript } from './transcript/use-transcript';
import { TranscriptScope } from './transcript-scope';
import { WorkingIndicator } from './working-indicator';

interface ConversationViewProps {
  threadId: string;
  /** The user sees the conversation. */
  isActive: boolean;
  /** The side panel covers the conversation. */
  isCovered: boolean;
}

/** One thread: its transcript, and below it the composer or a prompt. */
export const ConversationView = memo(function ConversationView({
  threadId,
  isActive,
  isCovered,
}: ConversationViewProps) {
  const session = useSessionStore();
  const state = useStoreView(useMemo(() => selectActivityFor(threadId), [threadId]));
  const transcript = useTranscript(threadId, { isActive, placeName: threadId });
  const { keys, elements, canScrollDown, scrollToBottom } = transcript;
  const isGliding = useSendGlide(elements, { threadId, isActive, keys, canScrollDown, scrollToBottom });

  const isInView = isActive && !isCovered;
  useWindowKeys(
    'agent',
    ({ key, ctrlKey, metaKey, altKey, shiftKey }) => {
      if (key === 'Escape' && isUIThreadStateCancellable(state)) void session.getState().cancelThread(threadId);
      if (key !== 'ArrowDown' || !(ctrlKey || metaKey) || altKey || shiftKey) return false;
      scrollToBottom();
      return true;
    },
    { enabled: isInView },
  );

  return (
    <TranscriptScope threadId={threadId}>
      <section aria-label="Conversation" className="flex h-full flex-col">
        <CallsToAllowContext value={callsToAllow(state)}>
          <TranscriptPane
            transcript={transcript}
            isInView={isInView}
            isLoading={keys.length === 0 && state.type === 'stopped'}
            after={!isGliding && <Working threadId={threadId} isInView={isInView} />}
          />
        </CallsToAllowContext>
        <ConversationFooter threadId={threadId} state={state} isActive={isInView} />
      </section>
    </TranscriptScope>
  );
});

const NO_CALLS: readonly ToolCallIntent[] = [];

const callsToAllow = (state: UIThreadState) =>
  state.type === 'awaiting_user_input' && state.prompt.kind === 'tool_approval' ? state.prompt.tools : NO_CALLS;

/** A component of its own, since it is rendered with every word. */
function Working({ threadId, isInView }: { threadId: string; isInView: boolean }) {
  const state = useStoreView(useMemo(() => selectUIThreadStateFor(threadId), [threadId]));
  return <WorkingIndicator state={state} isInView={isInView} />;
}
