/*
 * Reads one reference's details through the session store and shows them as a page with a status
 * line, buttons and a body. `ReferenceViewer` joins the fresh answer with what the store already
 * knows; `useReferenceDetail` owns the reading and the refreshes; `ReferencePage` takes its data
 * from props alone, so it can be drawn with samples too. `pageOf` turns the data into a page by
 * kind, and whether its body is null decides between the content and the loading or failure view.
 */
import { facetsForKind } from '@vorn/client-core/integrations/references-slice';
import { workspaceKeyForThread } from '@vorn/client-core/threads/thread-selectors';
import { selectWorkspaceLinks } from '@vorn/client-core/workspaces/workspace-contents-slice';
import { ExternalLink, GlobeOff } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useReducer, useState } from 'react';
import { Blank } from '../components/ui/blank';
import { useHeldLoading } from '../components/ui/motion/loading';
import { LoadingBlank } from '../components/ui/motion/loading-blank';
import { openUrl } from '../components/ui/open-url';
import { asPRDetail } from '../connectors/github/github-answers';
import { PRSummary } from '../connectors/github/github-get-pr-card';
import { PRTopStatus } from '../connectors/github/pr-page';
import { asLinearIssue } from '../connectors/linear/linear-answers';
import { IssueSummary } from '../connectors/linear/linear-get-issue-card';
import { CachedCopyNotice } from '../files/cached-copy-notice';
import { HeaderButton } from '../files/header-button';
import { RefreshButton } from '../files/refresh-button';
import { referenceUrl } from '../references/reference-url';
import { useRetryOnReturn } from '../store/gateway/reachability';
import { useSessionStore, useVornStore } from '../store/session/session-scope';
import { hydrateReferenceData, type ReferenceData } from './reference-details';

interface ReferenceViewerProps {
  threadId: string;
  refKind: string;
  refKey: string;
}

/**
 * Shows a pull request or an issue that the thread refers to. Until its details have come, it shows what is known
 * already.
 */
export function ReferenceViewer({ threadId, refKind, refKey }: ReferenceViewerProps) {
  const token = `${refKind}:${refKey}`;
  const { resolved, ...state } = useReferenceDetail(refKind, token);
  const cached = useVornStore(({ references }) => references.get(token)?.data);
  const linked = useVornStore(
    (store) =>
      selectWorkspaceLinks(store, workspaceKeyForThread(store, threadId)).find(
        ({ kind, key }) => kind === refKind && key === refKey,
      )?.ref.data,
  );
  // The first source that has data wins as a whole; the three are not merged. The link comes last,
  // as it may know little more than a title.
  return <ReferencePage {...state} refKind={refKind} refKey={refKey} data={resolved ?? cached ?? linked ?? null} />;
}

/** An event on the window, which makes the page of a reference read it again. `detail` holds the reference's token. */
const REFRESH_EVENT = 'vorn:reference-refresh';

/**
 * Reads the details when the token changes and again after a refresh. `resolved` is replaced only
 * when an item comes back, so a failed read leaves the earlier one on the page, with `hasFailed`
 * set.
 */
function useReferenceDetail(kind: string, token: string) {
  const session = useSessionStore();
  // A change of this count runs the reading effect again, and a count above 0 makes it ask with
  // `force`. So the opening read has `force: false`, and the one after a first click, with the
  // count at 1, `force: true`.
  const [refreshes, refresh] = useReducer((count: number) => count + 1, 0);
  const [resolved, setResolved] = useState<ReferenceData | null>(null);
  // True from the start, since the first render comes before the effect that begins the read. With
  // false, a page without data would first say that it couldn't be loaded.
  const [isResolving, setIsResolving] = useState(true);
  const [hasFailed, setHasFailed] = useState(false);

  useEffect(() => void session.getState().resolveReferences([token]), [session, token]);
  useEffect(() => {
    // The clean-up clears this flag, so an answer that arrives after a newer read has begun, or
    // after the page has gone, is ignored.
    let isLatest = true;
    setIsResolving(true);
    const options = { force: refreshes > 0, include: facetsForKind(kind) };
    void session
      .getState()
      .resolveReferenceDetail(token, options)
      .then(({ item, facets }) => {
        if (!isLatest) return;
        if (item) setResolved(hydrateReferenceData(kind, item.data, facets));
        setHasFailed(!item);
        setIsResolving(false);
      });
    return () => {
      isLatest = false;
    };
  }, [session, kind, token, refreshes]);
  useRetryOnReturn(hasFailed, refresh);
  useEffect(() => {
    const onRefresh = (event: Event) => {
      // The event reaches every open page, so each picks out its own token. A null `detail` is
      // passed over.
      if (event instanceof CustomEvent && event.detail?.token === token) refresh();
    };
    addEventListener(REFRESH_EVENT, onRefresh);
    return () => removeEventListener(REFRESH_EVENT, onRefresh);
  }, [token]);
  return { resolved, isResolving, hasFailed, onRefresh: refresh };
}

interface ReferencePageProps extends Omit<ReferenceViewerProps, 'threadId'> {
  data: ReferenceData | null;
  isResolving: boolean;
  /** The service gave no answer last time. */
  hasFailed: boolean;
  onRefresh(): void;
}

export function ReferencePage({ refKind, refKey, data, isResolving, hasFailed, onRefresh }: ReferencePageProps) {
  // Keeps the same elements while only `isResolving` or `hasFailed` changes, so React need not
  // render the body anew.
  const { status, body } = useMemo(() => pageOf(refKind, refKey, data), [refKind, refKey, data]);
  // Loading takes the place of the body only if there is none; a refresh keeps the old one in view
  // and shows on the button instead.
  const isLoading = useHeldLoading(isResolving && !body);
  const address = referenceUrl(refKind, refKey, data);
  return (
    <>
      <header className="border-line-faint text-small text-muted h-band flex shrink-0 items-center gap-3 border-b pr-2 pl-5">
        <span className="scroll-mask-x flex min-w-0 gap-3 overflow-x-auto whitespace-nowrap [--scroll-mask-feather:20px] *:shrink-0">
          {status}
        </span>
        <span className="ml-auto flex gap-0.5">
          {address && <HeaderButton icon={ExternalLink} label="Open in browser" onClick={() => openUrl(address)} />}
          <RefreshButton
            label="Refresh"
            disabled={isResolving}
            isRefreshing={isResolving && body !== null}
            onRefresh={onRefresh}
          />
        </span>
      </header>
      {hasFailed && body && <CachedCopyNotice>Couldn't refresh — showing what we last saw.</CachedCopyNotice>}
      {isLoading ? (
        <LoadingBlank />
      ) : body ? (
        <div className="scroll-mask-y min-h-0 flex-1 overflow-y-auto px-5 pt-4 pb-8">
          <div className="max-w-conversation mx-auto">{body}</div>
        </div>
      ) : (
        <Blank icon={GlobeOff}>Couldn't load this reference.</Blank>
      )}
    </>
  );
}

/** Returns a reference's page. Its body is null if it can't be shown. */
function pageOf(kind: string, key: string, data: ReferenceData | null): { status: ReactNode; body: ReactNode } {
  // A link may know little more than the title. Its key tells the rest that a page needs.
  const known = data && { number: Number(key.split('#')[1]), html_url: referenceUrl(kind, key), ...data };
  // `data` is spread last in `known`, so its own number and address win over those from the key.
  // For `skerry/site#7` the key gives 7; a key without `#` gives NaN.
  const pr = kind === 'github_pr' ? asPRDetail(known) : null;
  const issue = kind === 'linear' ? asLinearIssue(data) : null;
  if (pr) return { status: <PRTopStatus pr={pr} />, body: <PRSummary pr={pr} variant="panel" /> };
  return { status: null, body: issue && <IssueSummary issue={issue} variant="panel" /> };
}
