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
export const CommentBox = ({ avatar, author, createdAt, url, children }: CommentBoxProps) => (
  <article className="border-line bg-surface-job rounded-card border">
    <p className="border-line-faint text-normal text-dim h-card-header flex items-center gap-2 border-b px-3">
      {avatar}
      <span className="truncate">
        <Person name={author || 'Someone'} /> commented{' '}
        <OutsideLink url={url}>{relativeAgoShort(createdAt)}</OutsideLink>
      </span>
    </p>
    <div className="px-3 py-2.5">{children}</div>
  </article>
);

export const Person = ({ name }: { name: string }) => <b className="text-highlight font-semibold">{name}</b>;
