/*
 * Renders a subagent's thread as a tab in another thread's side panel: its task on a card, its
 * transcript, and a footer with its state. Whether the tab is seen drives the view: the one flag
 * governs the feed, the transcript and the pane. The child's record supplies the prompt, status,
 * times and model, and may be undefined, which the code below allows for. The card and the footer
 * get their data from props, so they also render without a transcript.
 */
import { selectHistoryFailed, selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { isThreadStatusActive, type VThread } from '@vorn/gateway-api/thread';
import { LongText } from '../components/ui/long-text';
import { TranscriptPane } from '../conversation/transcript/transcript-pane';
import { useTranscript } from '../conversation/transcript/use-transcript';
import { TranscriptScope } from '../conversation/transcript-scope';
import { vornStore } from '../store/session/running-session';
import { useVornStore } from '../store/session/session-scope';
import { CancelButton } from './rows/cancel-button';
import { compactDuration } from './rows/compact-duration';
import { JobElapsed } from './rows/job-elapsed';
import { ModelLabel, useModelName } from './rows/model-label';
import { STARTING } from './rows/subagent-cards';
import { useSubagentFeed } from './rows/use-subagent-feed';
import { useIsSeen } from './use-is-seen';

interface SubagentTabViewProps {
  /** The thread in whose side panel the tab is. */
  threadId: string;
  tabId: string;
  childId: string;
}

/** Shows what a subagent was asked, what it says and does, and how it ended. */
export function SubagentTabView({ threadId, tabId, childId }: SubagentTabViewProps) {
  const isSeen = useIsSeen();
  useSubagentFeed(childId, isSeen);
  const child = useVornStore((state) => findThreadById(state, childId));
  const isLoaded = useVornStore((state) => selectThreadMessages(state, childId) !== undefined);
  const hasFailed = useVornStore((state) => selectHistoryFailed(state, childId));
  const modelName = useModelName(child?.modelId ?? null);
  const task = taskOf(child?.prompt ?? '');
  // The card takes the place of the log's first message. With an empty task, as when the child is
  // unknown, there is no card, so that message stays.
  const transcript = useTranscript(childId, {
    isActive: isSeen,
    placeName: tabId,
    leavesOutFirstMessage: task !== '',
  });
  // Above a partly loaded log the card would seem to lead straight to a later step, so it waits
  // for the whole transcript. If nothing is loaded and the history has failed, it shows without
  // one.
  const showsTask = task !== '' && (isLoaded ? transcript.isWhole : hasFailed);
  // The messages are the child's, but what they mention opens in the panel of threadId. A child
  // that isn't in the store doesn't count as over.
  return (
    <TranscriptScope threadId={childId} panelThreadId={threadId}>
      {/* Sets the colours and sizes that the transcript uses to those of the panel. */}
      <div className="flex min-h-0 grow flex-col [--color-surface-page:var(--color-popover-bg)] [--spacing-inset:12px]">
        <TranscriptPane
          transcript={transcript}
          isInView={isSeen}
          isLoading={!isLoaded}
          isOver={child !== undefined && !isThreadStatusActive(child.status)}
          beginsClosed
          before={showsTask && <TaskCard task={task} />}
        />
      </div>
      <SubagentFooter child={child} modelName={modelName} />
    </TranscriptScope>
  );
}

export const TaskCard = ({ task }: { task: string }) => (
  <div className="py-2">
    <div className="-mx-inset bg-surface-raised border-line-faint rounded-card shadow-raised text-large text-highlight px-inset border py-1.5">
      <LongText text={task} />
    </div>
  </div>
);

const [OPENING, CLOSING] = ['<user_query>', '</user_query>'];

/** Returns what the agent asked the subagent, without the text that the gateway has put around it. */
function taskOf(prompt: string) {
  const start = prompt.indexOf(OPENING);
  const end = prompt.indexOf(CLOSING, start);
  // Without both tags in this order, the whole prompt is the task. Tags with nothing but blanks
  // between them give an empty string after trimming, which the caller takes as no task.
  return (start < 0 || end < 0 ? prompt : prompt.slice(start + OPENING.length, end)).trim();
}

interface SubagentFooterProps {
  child: VThread | undefined;
  modelName: string | null;
}

/** Shows how the subagent is doing. */
export function SubagentFooter({ child, modelName }: SubagentFooterProps) {
  return (
    <div className="border-line-faint text-small text-dim @container flex min-h-10.5 shrink-0 items-center gap-2 border-t px-3">
      {child && isThreadStatusActive(child.status) ? <Running child={child} /> : <Outcome child={child} />}
      {child?.modelId && modelName && <ModelLabel modelId={child.modelId} name={modelName} />}
    </div>
  );
}

function Running({ child: { id, createdAt } }: { child: VThread }) {
  // A null or unreadable date parses to NaN, and the footer then shows STARTING instead of a
  // running time.
  const hasStarted = !Number.isNaN(Date.parse(createdAt ?? ''));
  return (
    <>
      <CancelButton label="Stop" onCancel={() => void vornStore().getState().cancelThread(id)} />
      <span className="min-w-0 truncate">
        {hasStarted ? (
          <>
            Running for <JobElapsed startedAt={createdAt} endedAt={null} />
          </>
        ) : (
          STARTING
        )}
      </span>
    </>
  );
}

function Outcome({ child }: Pick<SubagentFooterProps, 'child'>) {
  const outcome = outcomeInTab(child?.status);
  // A missing time makes this NaN, and NaN > 0 is false, so no duration shows, as with two equal
  // times. Times 12 seconds apart give 12000.
  const ms = Date.parse(child?.completedAt ?? '') - Date.parse(child?.createdAt ?? '');
  return (
    <span className="min-w-0 truncate">
      <span className={child?.status === 'failed' ? 'text-error-ink' : 'text-highlight'}>{outcome}</span>
      {ms > 0 && <span className="text-faint tabular-nums"> in {compactDuration(ms)}</span>}
    </span>
  );
}

/**
 * Partial, because other statuses, and no status, show as a dash.
 */
const OUTCOMES_IN_TAB: Partial<Record<VThread['status'], string>> = {
  failed: 'Failed',
  cancelled: 'Stopped by user',
  completed: 'Completed',
};

/** Returns how a subagent ended, for its own tab. */
const outcomeInTab = (status: VThread['status'] | undefined) => (status && OUTCOMES_IN_TAB[status]) ?? '—';
