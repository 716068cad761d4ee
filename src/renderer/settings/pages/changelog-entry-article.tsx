import type { ChangelogEntry } from '@vorn/gateway-api/changelog';
import { Dot } from '../../components/ui/dot';
import { MarkdownView } from '../../markdown/markdown-view';
import { ChangelogPicture } from '../changelog-picture';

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
