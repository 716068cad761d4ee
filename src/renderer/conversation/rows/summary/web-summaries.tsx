/*
 * Draws one line with sources for web fetches and one for web searches. Both components pick their
 * own calls from `tools`, draw nothing if there are none, and hand `SourceSummaryRow` the pages,
 * the state of the calls and the items to reveal. The label is passed as a function, since the row
 * supplies the loading state, the error state and the count.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { anyRunning, isToolError } from '@vorn/client-core/feed/tool-call-state';
import { counted } from '@vorn/client-core/text/counted';
import { Globe, Search } from 'lucide-react';
import { isFailure, phraseFor } from '../../../tools/describe-tool';
import {
  isWebFetchCall,
  isWebSearchCall,
  webFetchMetadata,
  webFetchUrls,
  webSearchMetadata,
  webSearchQuery,
} from '../../../tools/web-calls';
import { type RevealItem, type SourceEntry, SourceSummaryRow } from './source-summary-row';

interface WebSummaryProps {
  tools: readonly ToolCallInfo[];
}

/** For calls that have all found nothing: whether they were cancelled, or some have failed. */
function badEndOf(calls: readonly ToolCallInfo[]) {
  // `every` is true for an empty list, so the callers return before they get here without calls.
  const isCancelled = calls.every(({ outcome }) => outcome === 'cancelled');
  // One failed and one cancelled call make an error, while a single call that did neither rules it
  // out.
  const isError = !isCancelled && calls.every((call) => isToolError(call) || call.outcome === 'cancelled');
  return { isCancelled, isError };
}

/** The pages that the agent read. */
export function WebFetchSummary({ tools }: WebSummaryProps) {
  const fetches = tools.filter(isWebFetchCall);
  if (fetches.length === 0) return null;
  const entries = fetches.flatMap((tc): SourceEntry[] => {
    const metadata = webFetchMetadata(tc);
    const error = isFailure(tc) ? 'Read failed' : tc.outcome === 'cancelled' ? 'Reading cancelled' : null;
    // Without metadata only the addresses asked for are known, so each carries the outcome of the
    // whole call. With metadata, each page has its own error instead.
    if (!metadata) return webFetchUrls(tc).map((url) => ({ url, error, isOnlyAsked: true }));
    return metadata.pages.map(({ url, title, snippet, image, error }) => ({ url, title, snippet, image, error }));
  });
  const reveal = entries.map(
    ({ url, error, isOnlyAsked }, index): RevealItem => ({
      key: `${url}-${index}`,
      icon: Globe,
      hasFailed: Boolean(error),
      // For an address that was only asked for, the error is already worded for display, such as
      // 'Reading cancelled'. A page's own error gives way to a fixed phrase.
      verb: (isLoading) => (error ? (isOnlyAsked ? error : 'Read failed') : isLoading ? 'Reading' : 'Read'),
      pill: url,
    }),
  );
  return (
    <SourceSummaryRow
      entries={entries}
      isRunning={anyRunning(fetches)}
      {...badEndOf(fetches)}
      label={(isLoading, isError, count) =>
        isError ? 'Fetch failed' : `${isLoading ? 'Reading' : 'Read'} ${counted(count, 'web page')}`
      }
      reveal={reveal}
    />
  );
}

/** What the agent searched the web for, and the pages that it found. */
export function WebSearchSummary({ tools }: WebSummaryProps) {
  const searches = tools.filter(isWebSearchCall);
  if (searches.length === 0) return null;
  const results = searches.map((tc) =>
    (webSearchMetadata(tc)?.results ?? []).map(
      ({ url, title, highlights, image }): SourceEntry => ({ url, title, snippet: highlights[0], image }),
    ),
  );
  const reveal = searches.flatMap((tc, index): RevealItem[] => {
    const query = webSearchQuery(tc);
    if (!query) return [];
    return [
      {
        key: `${query}-${index}`,
        icon: Search,
        hasFailed: isFailure(tc),
        // Either state is enough for 'Searching': that of this call or the one that the row passes
        // in.
        verb: (isLoading) => phraseFor(tc, (inProgress) => (inProgress || isLoading ? 'Searching' : 'Searched')),
        pill: query,
      },
    ];
  });
  return (
    <SourceSummaryRow
      entries={bestFirst(results)}
      isRunning={anyRunning(searches)}
      {...badEndOf(searches)}
      label={(isLoading, isError, count) => searchLabel(isError, isLoading, searches.length, count)}
      reveal={reveal}
    />
  );
}

/** Returns the best result of each search, the latest search first, then the second best of each, and so on. */
export function bestFirst<Entry>(results: readonly (readonly Entry[])[]): Entry[] {
  // The 0 covers an empty list, for which `Math.max` alone would give -Infinity.
  const ranks = Math.max(0, ...results.map(({ length }) => length));
  const newestFirst = results.toReversed();
  // A list with no entry at `rank` yields an empty slice, so it drops out without leaving a gap.
  // From [a1, a2] and [b1, b2, b3] the ranks give b1 a1, then b2 a2, then b3.
  return Array.from({ length: ranks }, (_, rank) => newestFirst.flatMap((list) => list.slice(rank, rank + 1))).flat();
}

export function searchLabel(isError: boolean, isLoading: boolean, searches: number, count: number): string {
  if (isError) return 'Web search failed';
  if (isLoading) return searches > 1 ? `Searching the web (${searches} queries)` : 'Searching the web';
  return `Searched ${counted(count, 'result')}${searches > 1 ? ` in ${searches} searches` : ''}`;
}
