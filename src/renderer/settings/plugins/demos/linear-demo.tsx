/*
 * Draws three pictures of issues: one in detail, a list, and an answer in a chat that cites an
 * issue. The card name picks both the tile's label and its content. All three share the first
 * sample issue, so the same one is seen listed, opened and cited. Status, priority, labels and
 * people are drawn by the components the app has for references, fed with constants.
 */
import { IssuePreview } from '../../../references/linear-chip';
import { PriorityBarsIcon, StatusIcon } from '../../../references/linear-icons';
import { readLinearIssue } from '../../../references/linear-issue';
import { LabelPill } from '../../../references/linear-label';
import { Avatar } from '../../../references/people';
import { DemoCard, DemoTile } from './demo-tile';
import { IDA, KAI, OLU } from './sample-team';

/**
 * The order here is the order in the gallery. Each name also needs an entry in `LABELS`.
 */
export const LINEAR_DEMO_CARDS = ['detail', 'list', 'chat'] as const;

interface SampleIssue {
  id: string;
  title: string;
  /** From 1 (urgent) to 4 (low). */
  priority: number;
  status: 'unstarted' | 'started';
  label: string;
  assignee: string;
  created: string;
  updated: string;
}

const FIRST: SampleIssue = {
  id: 'ENG-127',
  title: 'Signed out while booking',
  priority: 1,
  status: 'unstarted',
  label: 'Bug',
  assignee: IDA,
  created: 'Jun 10',
  updated: 'Jun 11',
};
/**
 * Shown in this order, the most urgent first. The ids serve as React keys and must differ.
 */
const SAMPLE_ISSUES: readonly SampleIssue[] = [
  FIRST,
  {
    id: 'ENG-114',
    title: 'Timetable opens slowly',
    priority: 2,
    status: 'started',
    label: 'Perf',
    assignee: OLU,
    created: 'Jun 9',
    updated: 'Jun 10',
  },
  {
    id: 'ENG-131',
    title: 'Line up the departure times',
    priority: 3,
    status: 'unstarted',
    label: 'Polish',
    assignee: KAI,
    created: 'Jun 11',
    updated: 'Jun 11',
  },
];

const LABELS = {
  detail: 'An issue in Linear, shown by vorn',
  list: 'Issues in Linear, listed by vorn',
  chat: 'An answer of vorn that cites an issue in Linear',
};

interface LinearPluginDemoProps {
  card: (typeof LINEAR_DEMO_CARDS)[number];
  bg: string;
}

/**
 * The chat is what remains after the other two names, so a new card needs its own condition before
 * it.
 */
export const LinearPluginDemo = ({ card, bg }: LinearPluginDemoProps) => (
  <DemoTile label={LABELS[card]} bg={bg}>
    {card === 'detail' ? <DetailCard /> : card === 'list' ? <ListCard /> : <ChatCard />}
  </DemoTile>
);

const ListCard = () => (
  <DemoCard className="py-1.5">
    {SAMPLE_ISSUES.map((issue) => (
      <IssueRow key={issue.id} issue={issue} />
    ))}
  </DemoCard>
);

/**
 * Columns of fixed width make the rows line up: the id takes `w-14`, so the status icons and
 * titles start at the same place, and each date takes `w-10`. `ml-auto` pushes the person and the
 * dates to the right edge, whatever the width of the label.
 */
const IssueRow = ({ issue }: { issue: SampleIssue }) => (
  <div className="px-3 py-1.5">
    <div className="flex items-center gap-2">
      <Priority value={issue.priority} />
      <span className="text-dim w-14 shrink-0 whitespace-nowrap">{issue.id}</span>
      <StatusIcon statusType={issue.status} statusName={null} />
      <span className="text-highlight truncate">{issue.title}</span>
    </div>
    <div className="text-small text-dim flex items-center gap-2 pt-0.5 pl-5.5 tabular-nums">
      <LabelPill name={issue.label} />
      <span className="ml-auto flex">
        <Avatar name={issue.assignee} />
      </span>
      <span className="w-10 text-right">{issue.created}</span>
      <span className="w-10 text-right">{issue.updated}</span>
    </div>
  </div>
);

/**
 * The `*:` classes on the row of properties style its direct children, so each `span` there
 * becomes a flex box with its icon beside the text.
 */
const DetailCard = () => (
  <DemoCard className="p-4">
    <p className="text-small text-dim">{FIRST.id}</p>
    <p className="text-medium text-highlight truncate pt-0.5 font-medium">{FIRST.title}</p>
    <div className="text-muted flex items-center gap-4 pt-2.5 *:flex *:items-center *:gap-1.5">
      <span>
        <StatusIcon statusType={FIRST.status} statusName={null} />
        Todo
      </span>
      <span>
        <Priority value={FIRST.priority} />
        Urgent
      </span>
      <span>
        <Avatar name={FIRST.assignee} />
        {FIRST.assignee}
      </span>
    </div>
    <p className="pt-3">
      Whoever takes longer than ten minutes to choose a cabin is sent back to the sign-in page. The booking starts again
      from an empty form.
    </p>
  </DemoCard>
);

/**
 * The preview comes after the card, not inside it, so it has its own frame and looks like a
 * popover opened from the citation.
 */
const ChatCard = () => (
  <>
    <DemoCard className="flex flex-col gap-2 p-4">
      <p>
        Take <CitationChip /> first: people lose their bookings, and nothing they do helps.
      </p>
      <p>The timetable is under way, the rest can wait.</p>
      <p>Shall I look for the cause?</p>
    </DemoCard>
    <CitationPreview />
  </>
);

/**
 * `relative` makes the chip the frame for the pointer, which is placed absolutely from its top
 * right corner. The explicit space is needed because JSX drops white space that contains a line
 * break.
 */
const CitationChip = () => (
  <span className="text-highlight bg-surface-active rounded-small relative px-1 py-0.5 whitespace-nowrap">
    <span className="relative bottom-px inline-flex align-middle">
      <StatusIcon statusType={FIRST.status} statusName={null} />
    </span>{' '}
    {FIRST.id}
    <DemoCursor />
  </span>
);

const CitationPreview = () => (
  <div className="rounded-menu border-line bg-popover-bg shadow-popover relative mt-2 w-72 border bg-clip-padding p-3">
    <IssuePreview issue={readLinearIssue({ ...FIRST, status: 'Todo', statusType: FIRST.status, labels: ['Auth'] })} />
  </div>
);

/** A pointer that seems to rest on the cited issue. */
const DemoCursor = () => (
  <svg width={18} height={18} viewBox="0 0 18 18" aria-hidden="true" className="absolute top-2.5 right-2">
    <path d="M3 2v12.2l3.3-3 2.2 4.9 2.3-1-2.2-4.8 4.4-.3Z" fill="#e6e6e6" stroke="#141414" strokeLinejoin="round" />
  </svg>
);

/**
 * The highest priority on the scale of the samples, where 4 is the lowest.
 */
const URGENT = 1;

/**
 * An urgent issue gets a red icon, the others a muted one. The urgent branch also redefines
 * `--color-surface-card`, but only for what is inside this `span`.
 */
const Priority = ({ value }: { value: number }) => (
  <span
    className={`flex shrink-0 ${value === URGENT ? 'text-[#EE5E52] [--color-surface-card:#161616]' : 'text-muted'}`}
  >
    <PriorityBarsIcon value={value} />
  </span>
);
