/*
 * Draws two pictures of pull requests, one as a list and one in detail, from constants alone. The
 * gallery goes through the exported card names and renders one tile for each. The same first pull
 * request heads the list and fills the detail card, so that the pictures agree. Icons and pills
 * for states, branches and changed lines come from the components for real pull requests.
 */
import { CircleCheck, FileText, GitCommitHorizontal, type LucideIcon, MessageSquare } from 'lucide-react';
import { BranchPill, DiffBit, StatePill } from '../../../connectors/github/pr-state-and-numbers';
import { CommentCount, PRStateIcon } from '../../../references/pull-request-icons';
import { DemoCard, DemoTile } from './demo-tile';
import { handleOf, IDA, KAI, OLU } from './sample-team';

/**
 * The order here is the order in the gallery. `as const` keeps the literal names, from which the
 * type of the `card` prop is derived.
 */
export const GITHUB_DEMO_CARDS = ['list', 'detail'] as const;

interface SamplePR {
  number: number;
  title: string;
  author: string;
  state: 'open' | 'merged';
  /**
   * Without it, the row has no icon for checks, as with the merged sample.
   */
  checks?: 'passing' | 'failing';
  ago: string;
  comments: number;
}

/**
 * Used by both cards. The detail card takes number, title, author, age and comments from here, but
 * its open state and its 12/12 checks are written out there, so a change of `state` or `checks`
 * must be made in both places.
 */
const FIRST: SamplePR = {
  number: 1142,
  title: 'Stay signed in while booking',
  author: IDA,
  state: 'open',
  checks: 'passing',
  ago: '2 hours ago',
  comments: 4,
};
/**
 * Shown in this order. The numbers serve as React keys and must differ.
 */
const SAMPLE_PRS: readonly SamplePR[] = [
  FIRST,
  {
    number: 1138,
    title: 'Load the timetable in one request',
    author: OLU,
    state: 'open',
    checks: 'failing',
    ago: 'yesterday',
    comments: 11,
  },
  {
    number: 1129,
    title: 'Print the pier on every ticket',
    author: KAI,
    state: 'merged',
    ago: '3 days ago',
    comments: 7,
  },
];

interface GitHubPluginDemoProps {
  card: (typeof GITHUB_DEMO_CARDS)[number];
  bg: string;
}

/**
 * Whatever isn't "list" gets the detail card, so a third card name needs a branch of its own here.
 */
export const GitHubPluginDemo = ({ card, bg }: GitHubPluginDemoProps) =>
  card === 'list' ? (
    <DemoTile label="Pull requests on GitHub, listed by vorn" bg={bg}>
      <DemoCard className="py-1.5">
        {SAMPLE_PRS.map((pr) => (
          <PRRow key={pr.number} pr={pr} />
        ))}
      </DemoCard>
    </DemoTile>
  ) : (
    <DemoTile label="A pull request on GitHub, shown by vorn" bg={bg}>
      <DetailCard />
    </DemoTile>
  );

/**
 * The title gives way when space is short, and the second line is indented to stand below it. For
 * number 1138 that line reads "#1138 by olu-reed was opened yesterday". A merged one says "merged"
 * instead.
 */
const PRRow = ({ pr: { number, title, author, state, checks, ago, comments } }: { pr: SamplePR }) => (
  <div className="px-3 py-1.5">
    <div className="text-medium flex items-center gap-2">
      <PRStateIcon kind={state} nudge={false} />
      <span className="text-highlight truncate font-medium">{title}</span>
      {checks && <CIStatusIcon state={checks} />}
      <CommentCount count={comments} glyphSize={13} />
    </div>
    <p className="text-small text-dim truncate pl-5.5">
      #{number} by {handleOf(author)} was {state === 'open' ? 'opened' : 'merged'} {ago}
    </p>
  </div>
);

const DetailCard = () => (
  <DemoCard className="p-4">
    <p className="text-medium text-highlight truncate font-medium">
      <span className="text-accent-ink">#{FIRST.number}</span> {FIRST.title}
    </p>
    <p className="text-small text-dim flex items-center gap-2 pt-1.5">
      <StatePill kind="open" />
      {handleOf(FIRST.author)} opened {FIRST.ago}
    </p>
    <p className="pt-2.5">
      The session ended ten minutes after sign-in, also in the middle of a booking. It now ends ten minutes after the
      last click.
    </p>
    <div className="text-tiny text-dim flex justify-between pt-3 whitespace-nowrap tabular-nums">
      <Stat icon={GitCommitHorizontal}>6 commits</Stat>
      <Stat icon={MessageSquare}>{FIRST.comments} comments</Stat>
      <Stat icon={CircleCheck} className="text-success-ink">
        12/12 checks
      </Stat>
      <Stat icon={FileText}>8 files</Stat>
    </div>
    <div className="text-small text-muted flex items-center gap-1.5 pt-3">
      <BranchPill name="main" />
      ←
      <BranchPill name="eng-127-sign-in" />
      <DiffBit pr={{ additions: 214, deletions: 38 }} />
    </div>
  </DemoCard>
);

/**
 * One icon with its text in the footer of the detail card. The prop is renamed to `Icon` because
 * JSX takes lowercase names for HTML tags. Without the fallback for `className`, the word
 * "undefined" would end up among the classes.
 */
const Stat = ({
  icon: Icon,
  className,
  children,
}: {
  icon: LucideIcon;
  className?: string;
  children: React.ReactNode;
}) => (
  <span className={`flex items-center gap-1 ${className ?? ''}`}>
    <Icon size={12} aria-hidden="true" />
    <span>{children}</span>
  </span>
);

/**
 * Draws a green tick or a red cross. The cross is a single path whose second `M` lifts the pen
 * between the two strokes. `shrink-0` keeps the icon whole beside a long title.
 */
const CIStatusIcon = ({ state, size = 14 }: { state: 'passing' | 'failing'; size?: number }) => (
  <svg
    width={size}
    height={size}
    viewBox="0 0 16 16"
    fill="none"
    stroke={state === 'passing' ? '#3FB950' : '#F85149'}
    strokeWidth={2}
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
    className="shrink-0"
  >
    <path d={state === 'passing' ? 'M3 8.5 6.5 12 13 4.5' : 'M4 4l8 8M12 4l-8 8'} />
  </svg>
);
