/*
 * Lists the subagents of a group of threads as cards, running or finished. The section filters the
 * thread rows of the store and hands them to `CardList`, which draws a `SubagentCardRow` for a
 * thread; the row looks up the model's name and the debug flag, and passes plain props to
 * `SubagentCard`. For a running subagent, `Activity` holds the thread's feed while it is near the
 * viewport and puts the newest message into words. These words are worked out by the functions at
 * the end, which use no hooks.
 */
import { subagentCost } from '@vorn/client-core/account/costs-slice';
import type { ChatMessage, MessageMap } from '@vorn/client-core/feed/chat-message';
import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { selectThreadRows } from '@vorn/client-core/threads/thread-selectors';
import { compareMessages } from '@vorn/client-core/transcript/row-keys';
import { cutShort } from '@vorn/gateway-api/cut-short';
import { basename } from '@vorn/gateway-api/paths';
import { isThreadStatusActive, type VThread } from '@vorn/gateway-api/thread';
import { CircleMinus, OctagonX, Workflow } from 'lucide-react';
import { type ReactNode, useCallback, useMemo } from 'react';
import { TamselSearchIcon } from '../../brands/tamsel-search-icon';
import { CopyableId } from '../../components/copyable-id';
import { formatCost } from '../../components/cost-text';
import { Spinner } from '../../components/ui/controls/spinner';
import { shimmerClass } from '../../components/ui/motion/loading';
import { useNearViewport } from '../../components/ui/near-viewport';
import { inOneLine } from '../../components/ui/revealed-text';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { useFeatureFlag } from '../../store/session/use-feature-flag';
import { firstText } from '../../tools/first-text';
import { CardList } from './card-list';
import { compactDuration } from './compact-duration';
import { ModelLabel, useModelName } from './model-label';
import { useSubagentFeed } from './use-subagent-feed';
import { WorkCard } from './work-card';

interface SubagentPanelSectionProps {
  /** The thread in whose side panel the subagents open. */
  threadId: string;
  /** The threads that may have started subagents. */
  memberIds: ReadonlySet<string>;
  /** Must stay the same function, or all cards are rendered again. */
  parentLabelFor(parentThreadId: string): string | undefined;
  /**
   * Picks which of the group's subagents are shown. Between them the two variants cover every one,
   * and none is in both.
   */
  variant: 'running' | 'finished';
}

/**
 * Takes the threads from the store itself, so a subagent changes section as soon as its status
 * there does.
 */
export function SubagentPanelSection({ threadId, memberIds, parentLabelFor, variant }: SubagentPanelSectionProps) {
  const threads = useVornStore(selectThreadRows);
  const isRunning = variant === 'running';
  // Goes through all threads, so it is kept until the threads, the members or the variant change.
  // A thread without a parent is no subagent and is left out.
  const subagents = useMemo(
    () =>
      threads.filter(
        ({ parentThreadId, status }) =>
          parentThreadId !== null && memberIds.has(parentThreadId) && isThreadStatusActive(status) === isRunning,
      ),
    [threads, memberIds, isRunning],
  );
  // Kept the same between renders, as a new function would make the list draw its cards again. The
  // handlers read the stores when clicked, so they need no subscription and no further
  // dependencies.
  const draw = useCallback(
    (thread: VThread) => (
      <SubagentCardRow
        key={thread.id}
        thread={thread}
        running={isRunning}
        parentLabel={thread.parentThreadId === null ? undefined : parentLabelFor(thread.parentThreadId)}
        onClick={() =>
          useStore
            .getState()
            .openSidePanelTab(threadId, { kind: 'subagent', childId: thread.id }, subagentLabel(thread))
        }
        onCancel={isRunning ? () => void vornStore().getState().cancelThread(thread.id) : undefined}
      />
    ),
    [threadId, isRunning, parentLabelFor],
  );
  // With no subagents this is `false`, for which React draws nothing, so an empty section takes no
  // room.
  return subagents.length > 0 && <CardList items={subagents} nameOf={subagentLabel} draw={draw} />;
}

/**
 * `running` comes from the section and not from the thread, so that all cards of a section have
 * the same face.
 */
interface SubagentCardRowProps {
  thread: VThread;
  running: boolean;
  parentLabel?: string;
  onClick(): void;
  onCancel?(): void;
}

/**
 * Holds the hooks that a single card needs, which keeps `SubagentCard` free of the store.
 */
function SubagentCardRow({ thread, running, ...rest }: SubagentCardRowProps) {
  const modelName = useModelName(thread.modelId);
  // While the flag is off, `DebugMeta` isn't mounted and nothing here follows the costs.
  const isDebugging = useFeatureFlag('debug_info');
  return (
    <SubagentCard
      {...rest}
      thread={thread}
      activity={running ? <Activity thread={thread} /> : null}
      modelName={modelName}
      debug={isDebugging && <DebugMeta thread={thread} />}
    />
  );
}

/** A component of its own, since it is rendered with each word that the subagent writes. */
function Activity({ thread: { id, status } }: { thread: VThread }) {
  // The ref sits on the text itself, so scrolling it away or hiding the panel counts as leaving.
  const [ref, isNear] = useNearViewport();
  // Holds the feed only while near, so a long list of running subagents doesn't keep a feed open
  // for each. Once the subagent ends, this component is no longer rendered.
  useSubagentFeed(id, isNear);
  const messages = useVornStore((state) => selectThreadMessages(state, id));
  // A pending subagent is starting up whatever messages there are.
  return <span ref={ref}>{status === 'pending' ? STARTING : activityFor(messages)}</span>;
}

function DebugMeta({ thread: { id, parentThreadId } }: { thread: VThread }) {
  // Costs are looked up by parent and then by subagent. A cost of zero isn't shown.
  const cost = useVornStore((state) => (parentThreadId ? subagentCost(state.costsByThread, parentThreadId, id) : 0));
  return (
    <span className="text-faint flex shrink-0 items-center gap-1.5 pl-3">
      <CopyableId value={id} label="Copy subagent thread id" truncate stopPropagation className="relative z-1" />
      {cost > 0 && formatCost(cost)}
    </span>
  );
}

/**
 * Props of the card itself, which knows nothing of feeds or stores.
 */
interface SubagentCardProps {
  thread: VThread;
  /** What the subagent does now. Null once it isn't at work. */
  activity: ReactNode;
  /** The name of the thread that started the subagent, if there are several. */
  parentLabel?: string;
  /**
   * May be the bare model id, as `useModelName` falls back to it.
   */
  modelName: string | null;
  /** Stands before the model's name. */
  debug?: ReactNode;
  onClick(): void;
  onCancel?(): void;
}

/**
 * Shows the card as running or finished by `activity` alone. The outcome is handed on just for
 * failed and cancelled threads that aren't running, so other endings look plain.
 */
export function SubagentCard(props: SubagentCardProps) {
  const { thread, activity, parentLabel, modelName, debug, onClick, onCancel } = props;
  const { status, modelId } = thread;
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
 * Used as the card's title, as the name given to the list and as the label of the opened tab, so
 * the three agree. An empty title gives way to the prompt.
 */
const subagentLabel = ({ title, prompt }: VThread) => title || prompt;

/**
 * A bad ending goes before the profile. The search icon is for a `fast_search` that neither failed
 * nor was cancelled.
 */
function FinishedGlyph({ thread: { status, subagentProfile } }: { thread: VThread }) {
  if (status === 'cancelled') return <CircleMinus size={13} />;
  if (status === 'failed') return <OctagonX size={13} />;
  return subagentProfile === 'fast_search' ? <TamselSearchIcon size={13} /> : <Workflow size={13} />;
}

/**
 * What a tool does, by its name. A map finds nothing for names like 'constructor', which an object
 * would inherit.
 */
const GERUNDS = new Map([
  ['read_file', 'Reading'],
  ['list_files', 'Exploring'],
  ['glob', 'Exploring'],
  ['grep', 'Searching'],
  ['bash', 'Running'],
  ['edit_file', 'Editing'],
  ['write_file', 'Writing'],
  ['web_search', 'Searching'],
  ['web_fetch', 'Reading'],
  ['message_agent', 'Reporting'],
  ['submit_result', 'Finishing up'],
]);

/** Returns what a running subagent does now, in one line: what it said last, or the call that it waits for. */
export function activityFor(messages: MessageMap | undefined): string {
  // No map at all means that no messages are loaded yet. An empty map goes on and ends as
  // 'Thinking'.
  if (!messages) return STARTING;
  // Compares every message, so the result doesn't hang on the order of the map.
  let latest: ChatMessage | null = null;
  for (const message of messages.values()) {
    const { kind, content } = message;
    // Tool messages count even without words, while blank words of the agent don't. Messages of
    // the user and errors are passed over, so the last real sign of work stays on the card.
    const tells = kind.type === 'tool' || (kind.type === 'agent' && content.trim() !== '');
    if (tells && (!latest || compareMessages(message, latest) > 0)) latest = message;
  }
  // With nothing to tell, or after the last call is done, the subagent is taken to be thinking.
  if (latest?.kind.type !== 'tool') return latest ? firstLine(latest.content, 72) : 'Thinking';
  const { agentMessage, toolCalls } = latest.kind;
  // What the agent said along with its calls goes before the calls themselves.
  if (agentMessage?.trim()) return firstLine(agentMessage, 72);
  // The first unfinished call stands for all that run at once.
  const call = toolCalls.find(({ status }) => status !== 'completed');
  return call ? callInWords(call) : 'Thinking';
}

function callInWords({ name, args }: ToolCallInfo) {
  // A path is cut to its last name and goes before a command, query or pattern, which are put in
  // one line of at most 40 characters. `read_file` on '/srv/rules/refunds.md/' gives 'Reading
  // refunds.md'.
  const subject = lastName(args.path) ?? inOneLine(firstText(args.command, args.query, args.pattern) ?? '', 40);
  // An empty subject is dropped, so no space is left at the end.
  return [GERUNDS.get(name) ?? 'Working', subject].filter(Boolean).join(' ');
}

/** Returns the last name in a path. */
function lastName(path: unknown) {
  // Arguments come from the model and may be of any type, so a path of 7 counts as none.
  if (typeof path !== 'string' || path === '') return null;
  // The root has no last name, so '/' stands for itself.
  return basename(path) || path;
}

function firstLine(text: string, cap: number) {
  // Leading blank lines go before the split, or the first line could be empty. The trim after it
  // takes off the '\r' of a Windows line end.
  return cutShort(text.trimStart().split('\n', 1)[0]?.trimEnd() ?? '', cap);
}

/** Stands for what a subagent does before its first word. */
export const STARTING = 'Starting up';

/**
 * Statuses that aren't here read as 'Completed'.
 */
const OUTCOMES: Partial<Record<VThread['status'], string>> = {
  failed: 'Failed',
  cancelled: 'Stopped',
  suspended: 'Waiting',
};

/** Returns how a subagent ended, and how long it took. */
export function finishedStatus({ status, createdAt, completedAt }: VThread): string {
  const outcome = OUTCOMES[status] ?? 'Completed';
  // A missing or unreadable time makes this NaN, which is not above zero, so the outcome stands
  // alone.
  const ms = Date.parse(completedAt ?? '') - Date.parse(createdAt ?? '');
  return ms > 0 ? `${outcome} in ${compactDuration(ms)}` : outcome;
}
