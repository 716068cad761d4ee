import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isPromotedBashCall, isToolError, isToolRunning } from '@vorn/client-core/transcript/tool-calls';
import type { VJob } from '@vorn/gateway-api/jobs';
import { CircleMinus, OctagonX } from 'lucide-react';
import { memo, useState } from 'react';
import { AnimatedChevron } from '../../components/ui/motion/animated-chevron';
import { announceCollapsibleToggle } from '../../components/ui/motion/collapsible-toggle';
import { useDeferredLoading } from '../../components/ui/motion/loading';
import { describe } from '../describe-tool';
import { ProvenancePill } from '../provenance/provenance-popover';
import { useCallProvenance } from '../provenance/use-call-provenance';
import { RowIconSlot } from '../rows/tool-line';
import type { ImportantToolDescriptor, LineStat } from '../tool-descriptor';
import { useInnerToolCall, useJobForToolCall } from '../use-job-backed-call';
import { CardBody } from './card-body';
import { importantRenderer, type ToolRenderer } from './important-renderers';

interface ToolCallCollapsibleProps {
  tc: ToolCallInfo;
  /** It begins closed, and closes when its turn is over unless its user opened it. */
  collapsed: boolean;
}

/** A call with a card of its own. */
export const ToolCallCollapsible = memo(function ToolCallCollapsible({ tc, collapsed }: ToolCallCollapsibleProps) {
  const job = useJobForToolCall(tc);
  const inner = useInnerToolCall(tc, job);
  const shown = isPromotedBashCall(tc) ? inner : tc;
  const descriptor = describe(shown.name);
  if (descriptor.tier !== 'important') return null;
  const renderer = importantRenderer(shown.name);
  if (!renderer) throw new Error(`The tool "${shown.name}" has no card.`);
  return <ImportantToolCard tc={shown} d={descriptor} r={renderer} collapsed={collapsed} job={job} />;
});

interface ImportantToolCardProps extends ToolCallCollapsibleProps {
  d: ImportantToolDescriptor;
  r: ToolRenderer;
  job: VJob | undefined;
}

export function ImportantToolCard({ tc, d, r, collapsed, job }: ImportantToolCardProps) {
  /** What the user chose last. */
  const [override, setOverride] = useState<boolean | null>(null);
  const isPending = tc.status === 'pending';
  const isDim = useDeferredLoading(isPending);
  const isCancelled = tc.outcome === 'cancelled' || job?.status === 'cancelled';
  const hasFailed = !isCancelled && (isToolError(tc) || job?.status === 'failed');
  const isInteractive = d.hasContent(tc) && !isPending;
  const isOpen = isInteractive && (override ?? !collapsed);
  const stat = hasFailed || isCancelled ? null : d.headerStat?.(tc);
  const Icon = isCancelled ? CircleMinus : hasFailed ? OctagonX : r.Icon;
  const { Content } = r;
  const provenance = useCallProvenance(tc);
  const canBeLit = isInteractive || isCancelled;
  const line = hasFailed
    ? 'border-error/40 has-[button:enabled:hover]:border-error/70'
    : `border-line ${canBeLit ? 'has-[button:hover]:border-line-strong' : ''}`;
  return (
    <div
      className={`rounded-card duration-hover relative overflow-clip border transition-[border-color,opacity] **:outline-none ${line} ${isCancelled ? 'opacity-75' : isDim ? 'opacity-50' : ''} after:border-accent after:pointer-events-none after:absolute after:inset-0 after:z-1 after:hidden after:rounded-[11px] after:border-2 has-focus-visible:after:block`}
    >
      <button
        type="button"
        disabled={!isInteractive}
        aria-expanded={isInteractive ? isOpen : undefined}
        onClick={({ currentTarget }) => {
          announceCollapsibleToggle(currentTarget);
          setOverride(!isOpen);
        }}
        className={`group/header h-card-header flex w-full items-center gap-2 px-3 text-left ${hasFailed ? 'bg-error/5' : ''}`}
      >
        <RowIconSlot className={hasFailed ? 'text-error-ink!' : ''}>
          <Icon size={14} />
        </RowIconSlot>
        <CommandText text={d.headerText(tc) || d.category(isToolRunning(tc))} />
        {stat && <LocStatSuffix stat={stat} />}
        {isInteractive && <AnimatedChevron open={isOpen} size={14} className="text-dim ml-auto" />}
      </button>
      <CardBody
        isOpen={isOpen}
        className={`bg-popover-bg border-t [--free-edge:40px] ${hasFailed ? 'border-error/40' : 'border-line-faint'}`}
      >
        <Content tc={tc} />
        <ProvenancePill
          {...provenance}
          className={`bottom-1 transition-opacity ${isOpen ? 'duration-fold-open ease-pill-in starting:opacity-0' : 'ease-pill-out pointer-events-none opacity-0 duration-300'}`}
        />
      </CardBody>
    </div>
  );
}

/** More than fits. A command can be as long as a book. */
const SHOWN_CHARS = 500;

/** On one line, whatever the text holds. */
const CommandText = ({ text }: { text: string }) => (
  <span className="text-small text-muted group-enabled/header:group-hover/header:text-highlight in-[.opacity-75]:text-highlight min-w-0 truncate font-mono">
    {text.slice(0, SHOWN_CHARS).replace(/\s*\n\s*/g, ' ')}
  </span>
);

const LocStatSuffix = ({ stat: { additions, deletions } }: { stat: LineStat }) => (
  <span className="text-small shrink-0 font-mono tabular-nums">
    <span className="text-success-ink">+{additions}</span>
    {deletions !== null && <span className="text-error-ink"> −{deletions}</span>}
  </span>
);
