import type { MessageMap } from '@vorn/client-core/feed/chat-message';
import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { useEffect, useMemo } from 'react';
import { Blank } from '../../components/ui/blank';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import type { SessionState } from '../../store/session/session-state';
import { BashTerminal } from '../../tools/cards/bash-terminal';
import { ToolScope } from '../../tools/tool-scope';
import { useIsSeen } from '../use-is-seen';
import { TerminalFooter } from './terminal-footer';

interface ToolTerminalTabViewProps {
  /** The thread of the call, which need not be the one in view. */
  threadId: string;
  toolUseId: string;
}

/** Shows a command that a thread's agent ran, and its output. */
export function ToolTerminalTabView({ threadId, toolUseId }: ToolTerminalTabViewProps) {
  const session = useSessionStore();
  const isSeen = useIsSeen();
  useEffect(() => {
    if (!isSeen) return;
    void session.getState().holdThreadFeed(threadId);
    return () => session.getState().releaseThreadFeed(threadId);
  }, [session, threadId, isSeen]);
  const call = useVornStore(useMemo(() => selectToolCall(threadId, toolUseId), [threadId, toolUseId]));
  if (call === undefined) return <LoadingBlank />;
  if (call === null) return <Blank>This command's output is no longer available.</Blank>;
  return (
    <ToolScope threadId={threadId}>
      <div className="min-h-0 grow *:h-full">
        <BashTerminal tc={call} fill />
      </div>
      <TerminalFooter tc={call} />
    </ToolScope>
  );
}

/**
 * Makes a selector for a tool call, which returns undefined until the thread is loaded. It is called at every change of
 * the store, and a thread has thousands of rows: they are searched only when they change.
 */
function selectToolCall(threadId: string, toolUseId: string) {
  let known: { messages: MessageMap; call: ToolCallInfo | null } | undefined;
  return (state: SessionState) => {
    const messages = selectThreadMessages(state, threadId);
    if (messages && messages !== known?.messages) known = { messages, call: findToolCall(messages, toolUseId) };
    return messages && known?.call;
  };
}

function findToolCall(messages: MessageMap, toolUseId: string): ToolCallInfo | null {
  for (const { kind } of messages.values()) {
    const call = kind.type === 'tool' && kind.toolCalls.find((one) => one.toolUseId === toolUseId);
    if (call) return call;
  }
  return null;
}
