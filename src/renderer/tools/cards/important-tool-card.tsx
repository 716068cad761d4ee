/*
 * Draws the card of a tool call, together with the job that may carry the call on in the
 * background. ToolCallCollapsible chooses which call to show and looks up its descriptor and
 * renderer by name. ImportantToolCard then works out from the call and the job whether it is
 * pending, cancelled or failed, and fills a CardFrame accordingly.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isPromotedBashCall, isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import type { VJob } from '@vorn/gateway-api/jobs';
import { CircleMinus, OctagonX } from 'lucide-react';
import { memo } from 'react';
import { useDeferredLoading } from '../../components/ui/motion/loading';
import { describe } from '../describe-tool';
import { useCallProvenance } from '../provenance/provenance';
import { ProvenancePill } from '../provenance/provenance-popover';
import type { ImportantToolDescriptor, LineStat } from '../tool-descriptor';
import { useInnerToolCall, useJobForToolCall } from '../use-job-backed-call';
import { CardFrame } from './card-frame';
import { importantRenderer, type ToolRenderer } from './important-renderers';

interface ToolCallCollapsibleProps {
  tc: ToolCallInfo;
  /**
   * Whether the card begins closed. If this changes to true, as when the turn ends, the card closes unless its user has
   * opened it.
   */
  collapsed: boolean;
}

/** A call with a card of its own. */
export const ToolCallCollapsible = memo(function ToolCallCollapsible({ tc, collapsed }: ToolCallCollapsibleProps) {
  const job = useJobForToolCall(tc);
  const inner = useInnerToolCall(tc, job);
  // For a promoted bash call, the name, the descriptor and the renderer below come from the inner
  // call, not from `tc`.
  const shown = isPromotedBashCall(tc) ? inner : tc;
  const descriptor = describe(shown.name);
  // The hooks must stay above this return, so that they run in the same order in each render.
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
  const isPending = tc.status === 'pending';
  const isDim = useDeferredLoading(isPending);
  const isCancelled = tc.outcome === 'cancelled' || job?.status === 'cancelled';
  // Cancelled goes before failed, because a cancelled call can have `isError` set too. The job is
  // asked as well: a call that was handed over can have succeeded while its job fails later.
  const hasFailed = !isCancelled && (isToolError(tc) || job?.status === 'failed');
  // Line counts would claim a change that a failed or cancelled call has not made.
  const stat = hasFailed || isCancelled ? null : d.headerStat?.(tc);
  const Icon = isCancelled ? CircleMinus : hasFailed ? OctagonX : r.Icon;
  const { Content } = r;
  const provenance = useCallProvenance(tc);
  return (
    <CardFrame
      icon={<Icon size={14} className={hasFailed ? 'text-error-ink' : ''} />}
      title={d.headerText(tc) || d.category(isToolRunning(tc))}
      suffix={stat && <LocStatSuffix stat={stat} />}
      isError={hasFailed}
      collapsed={collapsed}
      hasBody={d.hasContent(tc) && !isPending}
      className={`[--free-edge:40px] ${isCancelled ? 'has-[button:hover]:border-line-strong **:text-highlight opacity-75' : isDim ? 'opacity-50' : ''}`}
    >
      <Content tc={tc} />
      <ProvenancePill
        {...provenance}
        className="duration-fold-open ease-pill-in inert:ease-pill-out bottom-1 transition-opacity inert:opacity-0 inert:duration-300 starting:opacity-0"
      />
    </CardFrame>
  );
}

/**
 * Null deletions leave out the second part, but zero does not: 3 and null give "+3", 3 and 0 give
 * "+3 −0".
 */
const LocStatSuffix = ({ stat: { additions, deletions } }: { stat: LineStat }) => (
  <span className="text-small shrink-0 font-mono tabular-nums">
    <span className="text-success-ink">+{additions}</span>
    {deletions !== null && <span className="text-error-ink"> −{deletions}</span>}
  </span>
);
