/*
 * Draws the page of one Linear issue: title, pills for facts and labels, description, comments and
 * activity. IssuePage lays these out and leaves the last two to CommentsSection and IssueActivity,
 * which render nothing, not even a heading, when they have no entries. Descriptions pass through
 * linkifyDescription before they are rendered as markdown. Activity has a fixed order of creation,
 * status moves and attachments; it is not sorted by time.
 */
import { Globe, Paperclip } from 'lucide-react';
import type { ReactNode } from 'react';
import { GithubLogo } from '../../brands/github-logo';
import { StatusIcon } from '../../references/linear-icons';
import { OutsideLink } from '../../references/outside-link';
import { Avatar, UnassignedAvatar } from '../../references/people';
import { GrowingRows } from '../card/growing-rows';
import { ActivityRow } from '../page/activity-row';
import { CommentBox, Person } from '../page/comment-box';
import { CommentList } from '../page/comment-list';
import { OutsideMarkdown, OutsideText } from '../page/outside-text';
import { linkifyDescription } from './description';
import { factsOf } from './issue-status-and-assignee';
import type { IssueDetail } from './linear-answers';
import { statusMoves } from './status-moves';

export function IssuePage({ issue }: { issue: IssueDetail }) {
  // Trimmed first, so that a description of mere whitespace counts as empty and leaves no padded
  // gap.
  const description = issue.description.trim();
  // Labels serve as React keys, so repeated ones are removed through a Set; the "label " prefix
  // keeps a label from sharing a key with a fact of the same name.
  return (
    <>
      <h1 className="text-largest text-highlight font-medium wrap-anywhere">{issue.title}</h1>
      <div className="flex flex-col gap-1.5 pt-3">
        <GrowingRows
          rowPx={10}
          step={100}
          className="flex flex-wrap gap-1.5"
          rows={[
            ...factsOf(issue).map(([name, fact]) => <MetaPill key={name}>{fact}</MetaPill>),
            ...[...new Set(issue.labels)].map((label) => (
              <MetaPill key={`label ${label}`}>
                <span className="truncate">{label}</span>
              </MetaPill>
            )),
          ]}
        />
      </div>
      {description && (
        <div className="pt-4">
          <OutsideMarkdown text={linkifyDescription(description)} renderExternalImages />
        </div>
      )}
      <CommentsSection comments={issue.recentComments} />
      <IssueActivity issue={issue} />
    </>
  );
}

const MetaPill = ({ children }: { children: ReactNode }) => (
  <span className="border-line text-small text-primary h-pill flex max-w-full items-center gap-1.5 rounded-full border px-2.5">
    {children}
  </span>
);

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section>
    <h2 className="text-medium text-highlight pt-7 pb-3 font-medium">{title}</h2>
    {children}
  </section>
);

/**
 * The comparison yields false for an empty list, which React skips, whereas a bare length would
 * print "0". The body is split off because it becomes the child, while the remaining fields are
 * spread as props.
 */
const CommentsSection = ({ comments }: { comments: IssueDetail['recentComments'] }) =>
  comments.length > 0 && (
    <Section title="Comments">
      <CommentList
        boxes={comments.map(({ body, ...comment }) => (
          <CommentBox key={comment.createdAt} {...comment} avatar={<Avatar name={comment.author ?? ''} />}>
            <OutsideText text={body} />
          </CommentBox>
        ))}
      />
    </Section>
  );

function IssueActivity({ issue: { createdAt, createdBy, stateHistory, attachments } }: { issue: IssueDetail }) {
  // Either a time or a creator is enough for the first row; without a creator it has a neutral
  // avatar and no name. Otherwise the entry is false, and the filter at the end removes it so that
  // rows.length counts only real rows. Moves can be fewer than the states in the history, since
  // statusMoves folds brief ones.
  const rows = [
    (createdAt !== null || createdBy !== null) && (
      <ActivityRow key="created" icon={createdBy ? <Avatar name={createdBy} /> : <UnassignedAvatar />} at={createdAt}>
        {createdBy && <Person name={createdBy} />} created the issue
      </ActivityRow>
    ),
    ...statusMoves(stateHistory).map(({ from, to: { state, startedAt } }, index) => (
      <ActivityRow
        // biome-ignore lint/suspicious/noArrayIndexKey: an issue can make the same move twice
        key={`move-${index}`}
        icon={<StatusIcon statusType={state.type} statusName={state.name} />}
        at={startedAt}
      >
        A team member moved from <span className="text-primary">{from}</span> to{' '}
        <span className="text-primary">{state.name}</span>
      </ActivityRow>
    )),
    // biome-ignore lint/suspicious/noArrayIndexKey: the same page can be linked twice
    ...attachments.map((attachment, index) => <AttachmentRow key={`attachment-${index}`} {...attachment} />),
  ].filter(Boolean);
  return (
    rows.length > 0 && (
      <Section title="Activity">
        <div className="flex flex-col gap-2.5">
          <GrowingRows rows={rows} rowPx={30} className="flex flex-col gap-2.5" />
        </div>
      </Section>
    )
  );
}

/**
 * An address that cannot be parsed belongs to neither host, so it gets the globe and the word
 * "linked". An empty title is replaced by the first 100 characters of the address.
 */
function AttachmentRow({ url, title }: IssueDetail['attachments'][number]) {
  const isUpload = servedBy(url, UPLOAD_HOST);
  const Icon = isUpload ? Paperclip : servedBy(url, GITHUB_HOST) ? GithubLogo : Globe;
  return (
    <ActivityRow icon={<Icon size={14} />}>
      A team member {isUpload ? 'attached' : 'linked'}{' '}
      <OutsideLink url={url} className="text-highlight">
        {title || url.slice(0, 100)}
      </OutsideLink>
    </ActivityRow>
  );
}

/**
 * Both hosts are read only when a row renders, after the module has been evaluated, so they can
 * stand below the component that uses them.
 */
const GITHUB_HOST = new URL(__GITHUB_SITE__).host;
const UPLOAD_HOST = `uploads.${new URL(__LINEAR_SITE__).host}`;

/** Whether a page belongs to a host or to one of its subdomains. */
function servedBy(url: string, host: string): boolean {
  // canParse goes first because new URL throws on a malformed address. The leading dots make whole
  // labels match: for the host "a.example", ".b.a.example" passes and ".ba.example" does not. A
  // port other than the scheme's default is part of host, so an address with one does not match a
  // host without it.
  return URL.canParse(url) && `.${new URL(url).host}`.endsWith(`.${host}`);
}
