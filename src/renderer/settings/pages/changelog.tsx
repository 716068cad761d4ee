import { useEffect } from 'react';
import { Blank } from '../../components/ui/blank';
import { Button } from '../../components/ui/controls/button';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { useStore } from '../../store/app-store';
import { currentRuntime } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { unseenEntries } from '../../store/settings/changelog-slice';
import { useLoading } from '../use-loading';
import { ChangelogEntryArticle } from './changelog-entry-article';

export function ChangelogContent() {
  const entries = useStore((state) => state.changelogEntries) ?? [];
  const lastSeenAt = useVornStore((state) => state.lastSeenChangelogAt);
  const [state, loadAgain] = useLoading(() => useStore.getState().fetchChangelog());
  useEffect(() => acknowledge, []);

  if (entries.length > 0) {
    const unseen = new Set(unseenEntries(entries, lastSeenAt));
    return entries.map((entry) => <ChangelogEntryArticle key={entry.slug} entry={entry} unseen={unseen.has(entry)} />);
  }
  if (state === 'loading') return <LoadingBlank />;
  if (state === 'loaded') return <Blank>Nothing here yet.</Blank>;
  return <Blank action={<Button onClick={loadAgain}>Try again</Button>}>The changelog couldn't be loaded.</Blank>;
}

/** Marks all entries as seen. Called when the user leaves the page. */
function acknowledge() {
  const session = currentRuntime()?.store.getState();
  if (session && unseenEntries(useStore.getState().changelogEntries, session.lastSeenChangelogAt).length > 0) {
    void session.markChangelogSeen();
  }
}
