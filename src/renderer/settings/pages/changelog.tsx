import { useEffect } from 'react';
import { Blank } from '../../components/ui/blank';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { useStore } from '../../store/app-store';
import { currentRuntime } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { unseenEntries } from '../../store/settings/changelog-slice';
import { ChangelogEntryArticle } from './changelog-entry-article';

export function ChangelogContent() {
  const entries = useStore((state) => state.changelogEntries);
  const lastSeenAt = useVornStore((state) => state.lastSeenChangelogAt);
  useEffect(() => {
    void useStore.getState().fetchChangelog();
    return acknowledge;
  }, []);

  if (!entries) return <LoadingBlank />;
  if (entries.length === 0) return <Blank>Nothing here yet.</Blank>;
  const unseen = new Set(unseenEntries(entries, lastSeenAt));
  return entries.map((entry) => <ChangelogEntryArticle key={entry.slug} entry={entry} unseen={unseen.has(entry)} />);
}

/** Marks all entries as seen. Called when the user leaves the page. */
function acknowledge() {
  const session = currentRuntime()?.store.getState();
  if (session && unseenEntries(useStore.getState().changelogEntries, session.lastSeenChangelogAt).length > 0) {
    void session.markChangelogSeen();
  }
}
