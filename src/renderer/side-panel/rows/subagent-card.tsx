/*
 * Draws one subagent as a `WorkCard`, from props alone and without reading a store. Whether
 * `activity` is null decides between the two faces of the card: a spinner with shimmering text, or
 * a glyph with the words of `finishedStatus`. The caller must therefore keep `activity` in step
 * with the thread's status.
 */
import type { VThread } from '@vorn/gateway-api/thread';
import { CircleMinus, OctagonX, Workflow } from 'lucide-react';
import type { ReactNode } from 'react';
import { TamselSearchIcon } from '../../brands/tamsel-search-icon';
import { Spinner } from '../../components/ui/controls/spinner';
import { shimmerClass } from '../../components/ui/motion/loading';
import { ModelLabel } from './model-label';
import { finishedStatus } from './subagent-words';
import { WorkCard } from './work-card';

interface SubagentCardProps {
  thread: VThread;
  /** What the subagent does now. Null once it isn't at work. */
  activity: ReactNode;
  /** The name of the thread that started the subagent, if there are several. */
  parentLabel?: string;
  /**
   * Without a name, or without a model id on the thread, the label is left out.
   */
  modelName: string | null;
  /** Stands before the model's name. */
  debug?: ReactNode;
  onClick(): void;
  /**
   * If absent, the card gets no stop control.
   */
  onCancel?(): void;
}

export function SubagentCard(props: SubagentCardProps) {
  const { thread, activity, parentLabel, modelName, debug, onClick, onCancel } = props;
  const { status, modelId } = thread;
  // Only null means finished. An empty string would still bring up the spinner.
  const isRunning = activity !== null;
  return (
    <WorkCard
      icon={isRunning ? <Spinner size={12} tone="spinner" /> : <FinishedGlyph thread={thread} />}
      title={subagentLabel(thread)}
      suffix={parentLabel}
      outcome={!isRunning && (status === 'failed' || status === 'cancelled') ? status : undefined}
      cancel={onCancel && { label: 'Stop subagent', onCancel }}
      onOpen={onClick}
    >
      <span className={`min-w-0 truncate ${isRunning ? shimmerClass() : ''}`}>
        {isRunning ? activity : finishedStatus(thread)}
      </span>
      {debug}
      {modelId && modelName && <ModelLabel modelId={modelId} name={modelName} />}
    </WorkCard>
  );
}

/**
 * An empty title counts as none, hence `||` and not `??`.
 */
export const subagentLabel = ({ title, prompt }: VThread) => title || prompt;

/**
 * The status is looked at before the profile, so a failed `fast_search` shows the failure and not
 * the search icon.
 */
function FinishedGlyph({ thread: { status, subagentProfile } }: { thread: VThread }) {
  if (status === 'cancelled') return <CircleMinus size={13} />;
  if (status === 'failed') return <OctagonX size={13} />;
  return subagentProfile === 'fast_search' ? <TamselSearchIcon size={13} /> : <Workflow size={13} />;
}
