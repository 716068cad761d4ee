import type { ReactNode } from 'react';
import { OutsideLink } from '../../references/outside-link';
import { relativeAgoShort } from '../../references/reference-times';

interface CommentBoxProps {
  avatar: ReactNode;
  author: string | null;
  createdAt: string | null;
  /** The comment on the web. */
  url: string | null;
  children: ReactNode;
}

/** What somebody has written about a pull request or an issue. */
export function CommentBox({ avatar, author, createdAt, url, children }: CommentBoxProps) {
  return (
    <article className="border-line bg-surface-job rounded-card @container border">
      <p className="border-line-faint text-normal text-dim h-card-header flex items-center gap-2 border-b px-3">
        {avatar}
        <Writer name={author}>
          <span className="@max-[320px]:hidden">commented </span>
          <OutsideLink url={url}>{relativeAgoShort(createdAt)}</OutsideLink>
        </Writer>
      </p>
      <div className="px-3 py-2.5">{children}</div>
    </article>
  );
}

/** Who wrote something, and when. Of a long name, only the beginning shows. */
export const Writer = ({ name, children }: { name: string | null; children: ReactNode }) => (
  <span className="flex min-w-0 whitespace-pre">
    <span className="truncate">
      <Person name={name || 'Someone'} />
    </span>
    <span> {children}</span>
  </span>
);

export const Person = ({ name }: { name: string }) => <b className="text-highlight font-semibold">{name}</b>;
