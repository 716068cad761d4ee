import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { type ReactNode, useCallback, useMemo, useState } from 'react';
import { CitationContext } from '../markdown/citations/citation-context';
import { createCitationSelector } from '../markdown/citations/citation-registry';
import { FileLinkContext } from '../store/file-link';
import { useRequest } from '../store/gateway/answers';
import { useSessionStore, useVornStore } from '../store/session/session-scope';
import { useFeatureFlag } from '../store/session/use-feature-flag';
import { useThreadLinks } from '../store/side-panel/thread-links';
import { ToolScope } from '../tools/tool-scope';
import { GuttersContext } from './rows/gutters';

interface TranscriptScopeProps {
  threadId: string;
  /** The thread in whose side panel links and files open. */
  panelThreadId?: string;
  children: ReactNode;
}

/** Provides what a thread's rows need to draw citations, links and tools. */
export function TranscriptScope({ threadId, panelThreadId = threadId, children }: TranscriptScopeProps) {
  const [selectCitations] = useState(createCitationSelector);
  const registry = useVornStore((state) => selectCitations(selectThreadMessages(state, threadId)));
  return (
    <FileLinkContext value={useThreadLinks(threadId, panelThreadId)}>
      <CitationContext value={registry}>
        <GuttersContext value={useThreadGutters(threadId)}>
          <ToolScope threadId={threadId} panelThreadId={panelThreadId}>
            {children}
          </ToolScope>
        </GuttersContext>
      </CitationContext>
    </FileLinkContext>
  );
}

/** Returns whether feedback and debug information show beside the rows, and loads what does. */
function useThreadGutters(threadId: string) {
  const session = useSessionStore();
  const hasFeedback = useFeatureFlag('response_feedback');
  const hasDebugInfo = useFeatureFlag('debug_info');
  const loadFeedback = useCallback(() => {
    if (hasFeedback) void session.getState().hydrateThreadFeedback(threadId);
  }, [session, threadId, hasFeedback]);
  const loadCosts = useCallback(() => {
    if (hasDebugInfo) void session.getState().hydrateThreadCosts(threadId);
  }, [session, threadId, hasDebugInfo]);
  useRequest(loadFeedback);
  useRequest(loadCosts);
  return useMemo(() => ({ hasFeedback, hasDebugInfo }), [hasFeedback, hasDebugInfo]);
}
