import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import {
  selectHasOlderMessages,
  selectLoadingOlderMessages,
  selectThreadMessages,
} from '@vorn/client-core/feed/messages-slice';
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import type { VornState } from '@vorn/client-core/store/vorn-store';
import {
  type MergePolicy,
  type RowKey,
  rowKindOf,
  rowSourceIds,
  selectRowKeys,
} from '@vorn/client-core/transcript/row-keys';
import { isToolRunning } from '@vorn/client-core/transcript/tool-calls';
import { memo, type ReactNode, useMemo, useRef, useState } from 'react';
import { shallow } from 'zustand/shallow';
import { CitationContext } from '../markdown/citations/citation-context';
import { createCitationSelector } from '../markdown/citations/citation-registry';
import { FileLinkContext } from '../markdown/links/file-link';
import { MarkdownView } from '../markdown/markdown-view';
import { useVornStore } from '../store/session/session-scope';
import { useThreadLinks } from '../store/side-panel/thread-links';
import { parseAnsi } from '../tools/terminal/ansi';
import { advanceTailWindow, type TailWindow } from '../tools/terminal/tail-window';
import { act } from './act';
import { Button } from './controls';

/** Each message has a row of its own. */
const unmerged: MergePolicy = { tag: 'workbench', breaksMerge: () => true };

export function Transcript({ threadId }: { threadId: string }) {
  const keys = useVornStore((state) => selectRowKeys(selectThreadMessages(state, threadId), unmerged));
  const isLoaded = useVornStore((state) => selectThreadMessages(state, threadId) !== undefined);
  const hasOlder = useVornStore((state) => selectHasOlderMessages(state, threadId));
  const isLoadingOlder = useVornStore((state) => selectLoadingOlderMessages(state, threadId));
  return (
    // Laid out from the end, the browser keeps the newest text in view until the reader scrolls away from it.
    <div className="flex min-w-0 flex-1 flex-col-reverse overflow-y-auto">
      <div className="mb-auto">
        {hasOlder && !isLoadingOlder && (
          <Button name="Older messages" onClick={() => act().loadMoreMessages(threadId)} />
        )}
        {(isLoadingOlder || !isLoaded) && <p role="status">Loading …</p>}
        <div role="log" aria-label="Transcript">
          <Linked threadId={threadId}>
            {inParts(keys).map((part) => (
              <Part key={part[0]} threadId={threadId} keys={part} />
            ))}
          </Linked>
        </div>
      </div>
    </div>
  );
}

/** Provides what the rows' texts cite, and opens what they mention. */
function Linked({ threadId, children }: { threadId: string; children: ReactNode }) {
  const [selectCitations] = useState(createCitationSelector);
  const registry = useVornStore((state) => selectCitations(selectThreadMessages(state, threadId)));
  return (
    <FileLinkContext value={useThreadLinks(threadId)}>
      <CitationContext value={registry}>{children}</CitationContext>
    </FileLinkContext>
  );
}

/**
 * For each new word, React and the browser go through all that stands beside the row that has grown, so rows stand in
 * parts. These begin at ids that end so, wherever they are: what comes in before or after a part leaves it as it is.
 */
function inParts(keys: readonly RowKey[]) {
  const parts: RowKey[][] = [];
  for (const key of keys) {
    const part = parts.at(-1);
    if (part && !key.endsWith('1')) part.push(key);
    else parts.push([key]);
  }
  return parts;
}

const Part = memo(
  function Part({ threadId, keys }: { threadId: string; keys: readonly RowKey[] }) {
    const messages = useVornStore(useMemo(() => selectMessagesOf(threadId, keys), [threadId, keys]));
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

/** Makes a selector that gives the same list until one of the messages changes. */
function selectMessagesOf(threadId: string, keys: readonly RowKey[]) {
  const ids = keys.map((key) => rowSourceIds(key)[0] ?? '');
  let latest: readonly (ChatMessage | undefined)[] = [];
  return (state: VornState) => {
    const messages = selectThreadMessages(state, threadId);
    if (ids.some((id, index) => messages?.get(id) !== latest[index])) latest = ids.map((id) => messages?.get(id));
    return latest;
  };
}

const Row = memo(function Row({ rowKey, message }: { rowKey: RowKey; message: ChatMessage | undefined }) {
  if (!message) return null;
  if (rowKindOf(rowKey) === 'm') return <Line from="Model" text={message.modelId ?? ''} />;
  if (message.kind.type === 'agent') return <AgentText text={message.content} />;
  if (message.kind.type !== 'tool') return <Line from={authorOf(message)} text={message.content} />;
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
    <p className="wrap-anywhere whitespace-pre-wrap">
      <b>{from}:</b> {text}
    </p>
  );
}

/** Shows its output, unless it had ended before the thread was opened. */
function ToolCall({ call }: { call: ToolCallInfo }) {
  const [isOpen, setOpen] = useState(isToolRunning(call));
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
  tail.current = advanceTailWindow(chunks, tail.current);
  const text = parseAnsi(tail.current.text).map((segment) => segment.text);
  return <pre className="max-h-60 overflow-auto whitespace-pre-wrap">{text.join('')}</pre>;
}
