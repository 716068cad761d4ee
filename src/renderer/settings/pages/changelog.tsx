import type { ChangelogEntry } from '@vorn/gateway-api/changelog';
import { useEffect } from 'react';
import { Blank } from '../../components/ui/blank';
import { Dot } from '../../components/ui/dot';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { MarkdownView } from '../../markdown/markdown-view';
import { useStore } from '../../store/app-store';
import { currentRuntime } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { unseenEntries } from '../../store/settings/changelog-slice';
import { ChangelogPicture } from '../changelog-picture';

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

interface ChangelogEntryArticleProps {
  entry: Pick<ChangelogEntry, 'title' | 'publishedAt' | 'imagePath' | 'body'>;
  /** Whether it was published after the user last looked. */
  unseen: boolean;
}

export const ChangelogEntryArticle = ({ entry, unseen }: ChangelogEntryArticleProps) => (
  <article className="border-line-faint py-7 not-first-of-type:border-t first-of-type:pt-0">
    <h2 className="text-highlight text-[24px] leading-[30px] font-semibold tracking-[-0.01em]">{entry.title}</h2>
    <p className="text-medium text-muted flex items-center gap-2 pt-1 pb-4">
      {formatPublished(entry.publishedAt)}
      {unseen && (
        <>
          <Dot size="small" className="bg-accent" />
          <span className="sr-only">Unread</span>
        </>
      )}
    </p>
    {entry.imagePath && <ChangelogPicture path={entry.imagePath} className="mb-4" />}
    <MarkdownView text={entry.body} softBreaks />
  </article>
);

/** Returns the date as it was published, in any time zone. */
function formatPublished(date: string) {
  const day = new Date(`${date.slice(0, 10)}T00:00`);
  return day.toLocaleDateString('en-US', { month: 'short', day: 'numeric', year: 'numeric' });
}
