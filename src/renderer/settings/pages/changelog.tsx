import { useEffect, useState } from 'react';
import { Blank } from '../../components/ui/blank';
import { Button } from '../../components/ui/controls/button';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { useStore } from '../../store/app-store';
import { currentRuntime } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { unseenEntries } from '../../store/settings/changelog-slice';
import { ChangelogEntryArticle } from './changelog-entry-article';

export function ChangelogContent() {
  const entries = useStore((state) => state.changelogEntries) ?? [];
  const lastSeenAt = useVornStore((state) => state.lastSeenChangelogAt);
  const [outcome, setOutcome] = useState<'loaded' | 'failed' | null>(null);
  const isLoading = outcome === null;
  useEffect(() => {
    if (isLoading)
      void useStore
        .getState()
        .fetchChangelog()
        .then((isLoaded) => setOutcome(isLoaded ? 'loaded' : 'failed'));
  }, [isLoading]);
  useEffect(() => acknowledge, []);

  if (entries.length > 0) {
    const unseen = new Set(unseenEntries(entries, lastSeenAt));
    return entries.map((entry) => <ChangelogEntryArticle key={entry.slug} entry={entry} unseen={unseen.has(entry)} />);
  }
  if (isLoading) return <LoadingBlank />;
  if (outcome === 'loaded') return <Blank>Nothing here yet.</Blank>;
  return (
    <Blank action={<Button onClick={() => setOutcome(null)}>Try again</Button>}>
      The changelog couldn't be loaded.
    </Blank>
  );
}

/** Whoever leaves the page has seen what is on it. */
function acknowledge() {
  const session = currentRuntime()?.store.getState();
  if (session && unseenEntries(useStore.getState().changelogEntries, session.lastSeenChangelogAt).length > 0) {
    void session.markChangelogSeen();
  }
}
