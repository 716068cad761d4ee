import {
  selectHasOlderMessages,
  selectHistoryFailed,
  selectLoadingOlderMessages,
  selectThreadMessages,
} from '@vorn/client-core/feed/messages-slice';
import { isUIThreadStateCancellable } from '@vorn/client-core/feed/ui-thread-state';
import { selectRowKeys, snapshotMessageIds } from '@vorn/client-core/transcript/row-keys';
import { ArrowDown } from 'lucide-react';
import { memo, useMemo, useRef, useState } from 'react';
import { IconButton } from '../components/ui/controls/icon-button';
import { Spinner } from '../components/ui/controls/spinner';
import { FadingScrollbar } from '../components/ui/scrolling/fading-scrollbar';
import { useWindowKeys } from '../keys/use-window-keys';
import { useSidePanelKeys } from '../side-panel/use-side-panel-keys';
import { useStore } from '../store/app-store';
import { useSessionStore, useVornStore } from '../store/session/session-scope';
import { useStoreView } from '../store/store-view';
import { selectActivityFor, selectUIThreadStateFor } from '../store/threads/ui-thread-state';
import { cardMergePolicy } from '../tools/describe-tool';
import { ConversationFooter } from './conversation-footer';
import { useSendGlide } from './scrolling/use-send-glide';
import { useTranscriptScroll } from './scrolling/use-transcript-scroll';
import { InViewContext, useInViewContext } from './streaming/in-view';
import { Transcript } from './transcript/transcript';
import { createTurns, turnsFrom } from './transcript/turns';
import { useHistoryPump } from './transcript/use-history-pump';
import { usePaintedRows } from './transcript/use-painted-rows';
import { TranscriptScope } from './transcript-scope';
import { WorkingIndicator } from './working-indicator';

interface ConversationViewProps {
  threadId: string;
  /** The user sees it. */
  isActive: boolean;
  /** The side panel lies over it. */
  isCovered: boolean;
}

/** One thread: what was said and done, and below it what the user says next. */
export const ConversationView = memo(function ConversationView({
  threadId,
  isActive,
  isCovered,
}: ConversationViewProps) {
  const session = useSessionStore();
  const policy = useStore((state) => cardMergePolicy(state.compactTerminalCalls));
  const keys = useVornStore((state) => selectRowKeys(selectThreadMessages(state, threadId), policy));
  const state = useStoreView(useMemo(() => selectActivityFor(threadId), [threadId]));
  const hasOlder = useVornStore((domain) => selectHasOlderMessages(domain, threadId));
  const isLoadingOlder = useVornStore((domain) => selectLoadingOlderMessages(domain, threadId));
  const hasFailed = useVornStore((domain) => selectHistoryFailed(domain, threadId));
  const history = useHistory(threadId, keys.length > 0);

  const start = usePaintedRows(keys);
  const [arrange] = useState(createTurns);
  const turns = useMemo(() => arrange(keys), [arrange, keys]);
  const paintedTurns = useMemo(() => turnsFrom(turns, start), [turns, start]);

  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const lastTurn = useRef<HTMLElement>(null);
  const spacer = useRef<HTMLDivElement>(null);
  const pump = useHistoryPump(scroller, {
    isActive,
    rowCount: keys.length,
    isPending: start > 0,
    hasMore: hasOlder,
    isLoading: isLoadingOlder,
    loadMore: () => session.getState().loadMoreMessages(threadId),
  });
  const { canScrollDown, scrollToBottom } = useTranscriptScroll(
    { scroller, content, lastTurn, spacer },
    { threadId, isActive, ...pump },
  );
  const isGliding = useSendGlide({ scroller, lastTurn }, { threadId, isActive, keys, canScrollDown, scrollToBottom });

  const isInView = isActive && !isCovered;
  const inView = useInViewContext(isInView);
  useSidePanelKeys(threadId, isActive);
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

  const isEmpty = keys.length === 0 && state.type === 'stopped';
  return (
    <TranscriptScope threadId={threadId}>
      <section aria-label="Conversation" className="flex h-full flex-col">
        <div className="@container/conversation relative min-h-0 flex-1">
          <div ref={scroller} className="h-full overflow-x-hidden overflow-y-auto">
            {/* A message that glides in from below must not make this longer. */}
            <div className="overflow-y-clip">
              <div ref={content} className="max-w-conversation px-inset mx-auto w-[calc(100%-16px)] pb-6">
                <div className="bg-surface-page z-panel -mx-inset sticky top-0 -mb-2 h-2" />
                <div
                  role="log"
                  aria-label="Transcript"
                  aria-description={hasOlder || start > 0 ? 'Scroll up for older messages.' : undefined}
                >
                  <InViewContext value={inView}>
                    <Transcript threadId={threadId} turns={paintedTurns} lastTurn={lastTurn} history={history} />
                  </InViewContext>
                </div>
                {!isGliding && <Working threadId={threadId} isInView={isInView} />}
              </div>
              <div ref={spacer} className="[overflow-anchor:none]" />
            </div>
          </div>
          {isEmpty && (
            <div className="pointer-events-none absolute inset-0 flex flex-col items-center justify-center">
              <Spinner size={20} tone="spinner" />
              <p role="status" className="text-normal text-muted h-0 translate-y-3">
                {hasFailed && "Couldn't load this conversation. Trying again…"}
              </p>
            </div>
          )}
          <FadingScrollbar scrollRef={scroller} inset={2} interactive />
          {isLoadingOlder && (
            <span className="bg-popover-bg border-line shadow-popover text-primary absolute top-2 left-1/2 z-20 flex size-7 -translate-x-1/2 items-center justify-center rounded-full border">
              <Spinner size={14} tone="current" />
            </span>
          )}
          {canScrollDown && (
            <>
              <span className="from-surface-page pointer-events-none absolute inset-x-0 bottom-0 h-7.5 bg-linear-to-t to-transparent" />
              <IconButton
                icon={ArrowDown}
                aria-label="Scroll to bottom"
                variant="emphasis"
                onClick={scrollToBottom}
                className="absolute bottom-2 left-1/2 z-20 -translate-x-1/2"
              />
            </>
          )}
        </div>
        <ConversationFooter threadId={threadId} state={state} isActive={isInView} />
      </section>
    </TranscriptScope>
  );
});

/** Drawn by itself with every word. */
function Working({ threadId, isInView }: { threadId: string; isInView: boolean }) {
  const state = useStoreView(useMemo(() => selectUIThreadStateFor(threadId), [threadId]));
  return <WorkingIndicator state={state} isInView={isInView} />;
}

/** What was there when the transcript was opened. */
function useHistory(threadId: string, isLoaded: boolean): ReadonlySet<string> {
  const session = useSessionStore();
  const [history, setHistory] = useState<ReadonlySet<string>>(new Set());
  if (isLoaded && history.size === 0) {
    const ids = snapshotMessageIds(selectThreadMessages(session.getState(), threadId));
    if (ids.size > 0) setHistory(ids);
  }
  return history;
}
