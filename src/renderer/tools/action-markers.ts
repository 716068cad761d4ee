import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { Calendar, CalendarCog, CalendarOff, CalendarSync, Terminal } from 'lucide-react';
import { isFailure, phraseFor } from './describe-tool';
import { formatDuration } from './durations';
import { firstText } from './first-text';
import { jobCommand } from './job-command';
import type { ToolIcon } from './minor-tool-icons';

/** Calls that start or stop work outside the agent's turn. They show as markers. */
const ACTION_MARKER_TOOLS: ReadonlySet<string> = new Set([
  'schedule',
  'schedule_job',
  'cancel_trigger',
  'spawn_job',
  'cancel_job',
]);

export const isActionMarkerCall = ({ name }: Pick<ToolCallInfo, 'name'>) => ACTION_MARKER_TOOLS.has(name);

interface ActionMarker {
  icon: ToolIcon;
  label: string;
  value?: string | null;
}

type Phrases = [live: string, failed: string, done: string];

export function markerForCall(call: ToolCallInfo): ActionMarker {
  switch (call.name) {
    case 'schedule':
      return verbSpec(
        call,
        isRecurring(call) ? CalendarSync : Calendar,
        ['Setting timer', 'Timer failed', 'Set timer'],
        timerWhen(call),
      );
    case 'schedule_job':
      return verbSpec(
        call,
        CalendarCog,
        ['Scheduling automation', 'Automation failed', 'Scheduled automation'],
        firstText(call.args.title, call.args.command),
      );
    case 'cancel_trigger':
      return verbSpec(
        call,
        CalendarOff,
        typeof call.args.handle === 'string' && call.args.handle.startsWith('auto-')
          ? ['Stopping automation', 'Stop failed', 'Stopped automation']
          : ['Cancelling timer', 'Cancel failed', 'Cancelled timer'],
      );
    case 'spawn_job':
      return verbSpec(call, Terminal, ['Starting job', 'Job failed', 'Started job'], jobCommand(call));
    case 'cancel_job':
      return verbSpec(call, Terminal, ['Cancelling job', 'Cancel failed', 'Cancelled job']);
    default:
      return { icon: Calendar, label: call.name };
  }
}

function verbSpec(
  call: ToolCallInfo,
  icon: ToolIcon,
  [live, failed, done]: Phrases,
  value?: string | null,
): ActionMarker {
  return {
    icon,
    label: isFailure(call) ? failed : phraseFor(call, (inProgress) => (inProgress ? live : done)),
    value,
  };
}

interface ScheduleSpec {
  at?: unknown;
  after_seconds?: unknown;
  every_seconds?: unknown;
  cron?: unknown;
}

function scheduleOf({ args }: ToolCallInfo): ScheduleSpec {
  return typeof args.when === 'object' && args.when !== null ? args.when : args;
}

function timerWhen(call: ToolCallInfo): string | undefined {
  const { at, after_seconds: after, every_seconds: every, cron } = scheduleOf(call);
  if (typeof at === 'string' && !Number.isNaN(Date.parse(at))) {
    const time = new Date(at).toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' });
    return time.replaceAll('\u200F', ''); // in Arabic, where it would show as a code
  }
  if (typeof after === 'number') return formatDuration(after);
  if (typeof every === 'number') return `every ${formatDuration(every)}`;
  return typeof cron === 'string' ? cron : undefined;
}

function isRecurring(call: ToolCallInfo) {
  const { every_seconds: every, cron } = scheduleOf(call);
  return typeof every === 'number' || typeof cron === 'string';
}
