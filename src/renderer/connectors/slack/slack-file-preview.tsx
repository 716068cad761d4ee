/*
 * Draws one file of a message: an image as a link with its title, another file as a card with a
 * badge and a subtitle. Both forms share one address. The badge is cut from the name first, while
 * the subtitle is made from the type alone.
 */
import { webLinkProps } from '../../references/open-reference';
import { OutsideLink } from '../../references/outside-link';
import type { SlackFile } from './slack-answers';

export function SlackFilePreview({ file }: { file: SlackFile }) {
  const { name, title, filetype, isImage, permalink, url } = file;
  // The permalink comes first, and the file's own address stands in when it is null. Both may be
  // null.
  const address = permalink ?? url;
  if (isImage)
    return (
      <OutsideLink url={address} linkClass="text-accent-ink" className="max-w-full truncate">
        {title ?? name}
      </OutsideLink>
    );
  // When this is falsy, the spread below adds nothing and the card gets no pointer or hover
  // colour.
  const link = webLinkProps(address);
  return (
    <div
      {...link}
      className={`border-line rounded-large flex max-w-[min(100%,520px)] items-center gap-2.5 border py-1.5 pr-3 pl-1.5 ${link ? 'duration-hover hover:bg-surface-hover cursor-pointer transition-colors' : ''}`}
    >
      <span className="bg-surface-active text-highlight text-tiny rounded-small flex h-9 w-10 shrink-0 items-center justify-center font-semibold">
        {fileExtBadge(name, filetype)}
      </span>
      <span className="min-w-0">
        <span className="text-highlight block truncate font-semibold">{title ?? name}</span>
        <span className="text-small text-muted block truncate">{fileSubtitle(file)}</span>
      </span>
    </div>
  );
}

/** Returns the badge of a file, like "PDF" for "report.pdf". */
const fileExtBadge = (name: string, filetype: string | null) =>
  (name.slice(name.lastIndexOf('.') + 1) || filetype || 'file').toUpperCase().slice(0, 4);

function fileSubtitle({ filetype, mimetype }: Pick<SlackFile, 'filetype' | 'mimetype'>): string {
  // Without a filetype the longer mimetype is shown, so "pdf" becomes "Pdf" and "image/png"
  // becomes "Image/png".
  const type = filetype ?? mimetype ?? 'File';
  return type.charAt(0).toUpperCase() + type.slice(1);
}
