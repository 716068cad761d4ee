import type { ChangelogEntry } from '@vorn/gateway-api/changelog';
import { Button } from '../components/ui/controls/button';
import { MarkdownView } from '../markdown/markdown-view';
import { ChangelogPicture } from '../settings/changelog-picture';

interface AnnouncedEntryProps {
  entry: Pick<ChangelogEntry, 'title' | 'imagePath' | 'body' | 'tryPrompt'>;
  onTry(prompt: string): void;
}

/** One entry of the changelog, with a line above it unless it is the first. */
export function AnnouncedEntry({ entry, onTry }: AnnouncedEntryProps) {
  const { title, imagePath, body, tryPrompt } = entry;
  return (
    <section className="border-line-faint pt-4 not-first-of-type:mt-6 not-first-of-type:border-t not-first-of-type:pt-6">
      <h3 className="text-large text-highlight font-semibold">{title}</h3>
      {imagePath && <ChangelogPicture path={imagePath} className="mt-3" />}
      <div className="mt-3">
        <MarkdownView text={body} softBreaks />
      </div>
      {tryPrompt && (
        <Button className="mt-3" onClick={() => onTry(tryPrompt)}>
          Try it
        </Button>
      )}
    </section>
  );
}
