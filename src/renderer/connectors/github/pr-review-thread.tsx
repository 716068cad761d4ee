/*
 * Draws one review thread as a box: the file and line it is about, the lines of code if there are
 * any, and the comments under them. `PRReviewThreadBox` builds the frame and the comments, and
 * `Hunk` draws the code. Long threads are left to `GrowingRows`.
 */
import { OutsideLink } from '../../references/outside-link';
import { relativeAgoShort } from '../../references/reference-times';
import { GrowingRows } from '../card/growing-rows';
import { Writer } from '../page/comment-box';
import { OutsideText } from '../page/outside-text';
import type { ReviewThread } from './github-answers';
import { GitHubAvatar } from './github-avatar';

/** A review thread: some lines of the change, and what people say of them. */
export function PRReviewThreadBox({
  thread: { path, line, isResolved, isOutdated, hunk, comments },
}: {
  thread: ReviewThread;
}) {
  const place = path && `${path.slice(path.lastIndexOf('/') + 1)}${line === null ? '' : `:${line}`}`;
  // The heading links to the thread's first comment, and the `?.` allows for a thread without
  // comments. "Resolved" wins when a thread is outdated as well, since a settled thread needs no
  // further hint.
  return (
    <article className="border-line bg-surface-job rounded-card overflow-hidden border">
      <div className="border-line-faint text-small text-muted h-card-header flex items-center gap-2 border-b px-3">
        {path && (
          <OutsideLink url={comments[0]?.url} title={path} className="truncate font-mono">
            {place}
          </OutsideLink>
        )}
        <span className="text-faint ml-auto">{isResolved ? 'Resolved' : isOutdated && 'Outdated'}</span>
      </div>
      {hunk.length > 0 && <Hunk rows={hunk} />}
      <div className="flex flex-col gap-3 p-3">
        <GrowingRows
          rowPx={60}
          step={5}
          className="flex flex-col gap-3"
          rows={comments.map(({ author, body, createdAt }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: comments have no names of their own
            <div key={index}>
              <p className="text-normal text-dim flex items-center gap-2">
                <GitHubAvatar login={author} />
                <Writer name={author}>{relativeAgoShort(createdAt)}</Writer>
              </p>
              <div className="pt-0.5 pl-7">
                <OutsideText text={body} />
              </div>
            </div>
          ))}
        />
      </div>
    </article>
  );
}

/**
 * Looked up by a row's sign, so each sign that a hunk can carry needs an entry. The space stands
 * for an unchanged line, which gets no colour.
 */
const ROW_CLASS = { '+': 'bg-diff-added', '-': 'bg-diff-removed', ' ': '' };

/**
 * `w-max` with `min-w-full` makes the rows as wide as the longest line, so their colour does not
 * end midway when the code is scrolled sideways. `whitespace-pre` keeps the indentation, and
 * `select-none` keeps line numbers out of copied code. For an unchanged line the trimmed sign is
 * empty, but its column keeps its width, so the code stays aligned.
 */
const Hunk = ({ rows }: { rows: ReviewThread['hunk'] }) => (
  <div className="border-line-faint border-b">
    <div className="scroll-mask-x text-small overflow-x-auto py-1 font-mono leading-[18px] [--scroll-mask-feather:20px]">
      <div className="w-max min-w-full whitespace-pre">
        {rows.map(({ sign, n, text }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: lines never move
          <div key={index} className={`flex ${ROW_CLASS[sign]}`}>
            <span className="text-tiny text-faint w-9 shrink-0 pr-2 text-right leading-[18px] select-none">{n}</span>
            <span className={`w-4 shrink-0 ${sign === '+' ? 'text-success-ink' : 'text-error-ink'}`}>
              {sign.trim()}
            </span>
            <span className="text-primary pr-3">{text}</span>
          </div>
        ))}
      </div>
    </div>
  </div>
);
