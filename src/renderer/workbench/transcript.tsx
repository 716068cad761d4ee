/*
 * Draws a thread's messages from the session store as a scrolling log. The list subscribes to row
 * keys rather than messages; the keys are cut into parts, and each part fetches its own messages,
 * so that a change in one message needn't draw the whole log. A row then picks its look from its
 * key and the kind of its message. Tool calls fold away and render their output just while open.
 */
import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import {
  selectHasOlderMessages,
  selectLoadingOlderMessages,
  selectThreadMessages,
} from '@vorn/client-core/feed/messages-slice';
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { type MergePolicy, type RowKey, rowKindOf, selectRowKeys } from '@vorn/client-core/transcript/row-keys';
import { isToolRunning } from '@vorn/client-core/transcript/tool-calls';
import { memo, useRef, useState } from 'react';
import { shallow } from 'zustand/shallow';
import { hasLongWord } from '../components/ui/long-word';
import { TranscriptLinks } from '../conversation/transcript-links';
import { inParts, useMessagesOf } from '../conversation/transcript-parts';
import { MarkdownView } from '../markdown/markdown-view';
import { useVornStore } from '../store/session/session-scope';
import { parseAnsi } from '../tools/terminal/ansi';
import { advanceTailWindow, type TailWindow } from '../tools/terminal/tail-window';
import { act } from './act';
import { Button } from './controls';

/** Each message has a row of its own. */
const unmerged: MergePolicy = { tag: 'workbench', breaksMerge: () => true };

export function Transcript({ threadId }: { threadId: string }) {
  const keys = useVornStore((state) => selectRowKeys(selectThreadMessages(state, threadId), unmerged));
  // Undefined means not loaded yet, which shows as loading; a loaded thread without messages is
  // simply empty.
  const isLoaded = useVornStore((state) => selectThreadMessages(state, threadId) !== undefined);
  const hasOlder = useVornStore((state) => selectHasOlderMessages(state, threadId));
  const isLoadingOlder = useVornStore((state) => selectLoadingOlderMessages(state, threadId));
  // The reversed column has a single child, so the order of its content isn't turned round. The
  // child's automatic bottom margin takes up spare height and keeps a short transcript at the top.
  return (
    // Laid out from the end, the browser keeps the newest text in view until the reader scrolls away from it.
    <div className="flex min-w-0 flex-1 flex-col-reverse overflow-y-auto">
      <div className="mb-auto">
        {hasOlder && !isLoadingOlder && (
          <Button name="Older messages" onClick={() => act().loadMoreMessages(threadId)} />
        )}
        {(isLoadingOlder || !isLoaded) && <p role="status">Loading …</p>}
        <div role="log" aria-label="Transcript">
          <TranscriptLinks threadId={threadId}>
            {inParts(keys).map((part) => (
              <Part key={part[0]} threadId={threadId} keys={part} />
            ))}
          </TranscriptLinks>
        </div>
      </div>
    </div>
  );
}

/**
 * Compares the keys one by one, since a part may be a new array with the same content. A prop
 * added here must be added to the comparison too, or its changes won't be drawn. Messages line up
 * with the keys by index.
 */
const Part = memo(
  function Part({ threadId, keys }: { threadId: string; keys: readonly RowKey[] }) {
    const messages = useMessagesOf(threadId, keys);
    return (
      <div className="[contain-intrinsic-size:auto_24rem] [content-visibility:auto] *:[contain-intrinsic-size:auto_1.5rem] *:[content-visibility:auto]">
        {keys.map((key, index) => (
          <Row key={key} rowKey={key} message={messages[index]} />
        ))}
      </div>
    );
  },
  (before, after) => before.threadId === after.threadId && shallow(before.keys, after.keys),
);

const Row = memo(function Row({ rowKey, message }: { rowKey: RowKey; message: ChatMessage | undefined }) {
  if (!message) return null;
  // The key is asked before the message: an 'm' row shows the model's id and nothing else,
  // whatever kind the message is.
  if (rowKindOf(rowKey) === 'm') return <Line from="Model" text={message.modelId ?? ''} />;
  if (message.kind.type === 'agent') return <AgentText text={message.content} />;
  if (message.kind.type !== 'tool') return <Line from={authorOf(message)} text={message.content} />;
  // One tool message can hold both words of the agent and several calls; the words come first.
  const { agentMessage, toolCalls } = message.kind;
  return (
    <>
      {agentMessage && <AgentText text={agentMessage} />}
      {toolCalls.map((call) => (
        <ToolCall key={call.toolUseId} call={call} />
      ))}
    </>
  );
});

function authorOf({ kind, seq }: ChatMessage) {
  if (kind.type !== 'user') return 'Thread';
  // A user message without a sequence number is shown as still being sent. Compared with null, so
  // a seq of 0 counts as sent.
  return seq === null ? 'You (sending)' : 'You';
}

function AgentText({ text }: { text: string }) {
  return (
    <div>
      <b>Agent:</b>
      <MarkdownView text={text} />
    </div>
  );
}

function Line({ from, text }: { from: string; text: string }) {
  return (
    <p className={`wrap-anywhere whitespace-pre-wrap ${hasLongWord(text) ? 'letters-apart' : ''}`}>
      <b>{from}:</b> {text}
    </p>
  );
}

/** Shows its output, unless it had ended before the thread was opened. */
function ToolCall({ call }: { call: ToolCallInfo }) {
  // Just the starting value: a call that is running when its row mounts starts open and doesn't
  // fold when it ends, while one that had ended starts closed.
  const [isOpen, setOpen] = useState(isToolRunning(call));
  // The browser opens and closes the element itself, and onToggle brings the state in line with
  // it. Once there is a result, it replaces the chunks, so the output isn't shown twice.
  return (
    <details open={isOpen} onToggle={(event) => setOpen(event.currentTarget.open)}>
      <summary className="truncate">
        {call.name}: {call.outcome ?? call.status} {JSON.stringify(call.args)}
      </summary>
      {isOpen && <ToolOutput chunks={call.result === null ? call.outputChunks : [call.result]} />}
    </details>
  );
}

function ToolOutput({ chunks = [] }: { chunks?: readonly string[] }) {
  const tail = useRef<TailWindow>(undefined);
  // The window from the last render is handed back in, so it can be carried forward instead of
  // being started afresh whenever chunks arrive.
  tail.current = advanceTailWindow(chunks, tail.current);
  // Keeps the text of the segments and leaves out their styling.
  const text = parseAnsi(tail.current.text).map((segment) => segment.text);
  return <pre className="max-h-60 overflow-auto whitespace-pre-wrap">{text.join('')}</pre>;
}
