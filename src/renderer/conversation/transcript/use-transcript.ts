import {
  selectHasOlderMessages,
  selectLoadingOlderMessages,
  selectThreadMessages,
} from '@vorn/client-core/feed/messages-slice';
import { type RowKey, rowKindOf, selectRowKeys, snapshotMessageIds } from '@vorn/client-core/transcript/row-keys';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useStore } from '../../store/app-store';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { cardMergePolicy } from '../../tools/own-rows';
import { useTranscriptScroll } from '../scrolling/use-transcript-scroll';
import { createTurns, turnsFrom } from './turns';
import { useHistoryPump } from './use-history-pump';
import { usePaintedRows } from './use-painted-rows';

interface TranscriptOptions {
  isActive: boolean;
  /** The name under which the view's place is kept until the view comes back. */
  placeName: string;
  /** The text of the first message already stands above the transcript. */
  leavesOutFirstMessage?: boolean;
}

/** Returns the rows of a thread's transcript, and how it scrolls. `TranscriptPane` draws them. */
export function useTranscript(
  threadId: string,
  { isActive, placeName, leavesOutFirstMessage = false }: TranscriptOptions,
) {
  const session = useSessionStore();
  const policy = useStore((state) => cardMergePolicy(state.compactTerminalCalls));
  const allKeys = useVornStore((state) => selectRowKeys(selectThreadMessages(state, threadId), policy));
  const hasOlder = useVornStore((state) => selectHasOlderMessages(state, threadId));
  const isLoadingOlder = useVornStore((state) => selectLoadingOlderMessages(state, threadId));
  const history = useHistory(threadId, allKeys.length > 0);

  const skipsFirst = leavesOutFirstMessage && !hasOlder && isMessage(allKeys[0]);
  const keys = useMemo(() => (skipsFirst ? allKeys.slice(1) : allKeys), [allKeys, skipsFirst]);
  const start = usePaintedRows(keys);
  const [arrange] = useState(createTurns);
  const turns = useMemo(() => arrange(keys), [arrange, keys]);
  const paintedTurns = useMemo(() => turnsFrom(turns, start), [turns, start]);

  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const lastTurn = useRef<HTMLElement>(null);
  const spacer = useRef<HTMLDivElement>(null);
  const { hasFailed: isCut, ...pump } = useHistoryPump(scroller, {
    isActive,
    rowCount: keys.length,
    isPending: start > 0,
    hasMore: hasOlder,
    isLoading: isLoadingOlder,
    loadMore: () => session.getState().loadMoreMessages(threadId),
  });
  const elements = { scroller, content, lastTurn, spacer };
  const scroll = useTranscriptScroll(elements, { placeName, isActive, ...pump });
  const { canScrollDown } = scroll;
  useEffect(() => session.getState().noteReader(threadId, canScrollDown), [session, threadId, canScrollDown]);
  return {
    threadId,
    keys,
    turns: paintedTurns,
    history,
    elements,
    isLoadingOlder,
    /** Older rows could not be loaded. The next scrolling asks for them again, as does the end of an outage. */
    isCut,
    /** The first message is there, or stands above. */
    isWhole: !hasOlder && start === 0,
    ...scroll,
  };
}

export type TranscriptState = ReturnType<typeof useTranscript>;

const isMessage = (key: RowKey | undefined) => key !== undefined && rowKindOf(key) === 'u';

/** Returns the messages that were there when the transcript was opened. */
function useHistory(threadId: string, isLoaded: boolean): ReadonlySet<string> {
  const session = useSessionStore();
  const [history, setHistory] = useState<ReadonlySet<string>>(new Set());
  if (isLoaded && history.size === 0) {
    const ids = snapshotMessageIds(selectThreadMessages(session.getState(), threadId));
    if (ids.size > 0) setHistory(ids);
  }
  return history;
}
