import type { VAutomation } from '@vorn/gateway-api/automations';
import type { VJob } from '@vorn/gateway-api/jobs';
import type { VTrigger } from '@vorn/gateway-api/triggers';
import type { ReactNode } from 'react';
import { LiveAutomation } from './automation-tab-view';
import { AutomationRow } from './rows/automation-row';
import { TimerRow } from './rows/timer-row';
import { ArmedTimer, EndedTimer } from './timer-tab-view';

export const title = 'Timers and automations';

const fromNow = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString();
const DAY_S = 86_400;

const timer = (title: string | null, deadline: string | null, more: Partial<VTrigger> = {}): VTrigger => ({
  ...{ id: title ?? 'untitled', threadId: 'thread', kind: 'timer', status: 'armed', title, deadline },
  ...{ note: null, recurrence: null, jobWatch: null, deviceWake: null, updatedAt: fromNow(-60), ...more },
});

const automation = (title: string, more: Partial<VAutomation> = {}): VAutomation => ({
  ...{ id: title, threadId: 'thread', handle: 'feed', title, device: 'harbour-1', note: null, wakeOnExit: 'always' },
  ...{ command: 'node scripts/feed.js', recurrence: { kind: 'interval', every_seconds: 900 }, nextRunAt: null },
  ...{ runningJobHandle: null, consecutiveFailures: 0, runsSinceWake: 0, okSinceWake: 0, runsTotal: 0 },
  ...{ lastRunAt: null, updatedAt: fromNow(-60), ...more },
});

const run = (handle: string, status: VJob['status'], startedAt: string, endedAt: string | null) =>
  ({
    ...{ id: handle, handle, status, createdAt: startedAt, startedAt, endedAt },
    inner: { args: { command: 'node scripts/feed.js --diff --timeout 90' }, target: null },
  }) as unknown as VJob;

const NOTHING = { onOpen() {}, onCancel() {} };

const Panel = ({ label, children }: { label: string; children: ReactNode }) => (
  <section
    aria-label={label}
    className="border-line-faint bg-popover-bg rounded-card flex w-full flex-col overflow-hidden border"
  >
    {children}
  </section>
);

export default function ScheduleSamples() {
  return (
    <>
      <Panel label="Overview">
        <div className="flex flex-col gap-1.5 p-2">
          <AutomationRow
            automation={automation('Watch the feed for new sailings', { runningJobHandle: 'a' })}
            {...NOTHING}
          />
          <AutomationRow automation={automation('Nightly import', { nextRunAt: fromNow(DAY_S) })} {...NOTHING} />
          <TimerRow trigger={timer('Look at the build again', fromNow(10))} {...NOTHING} />
          <TimerRow
            trigger={timer('Check the tide table, and tell Ines before the first ferry leaves', fromNow(3 * DAY_S), {
              recurrence: { kind: 'interval', every_seconds: 900 },
            })}
            {...NOTHING}
          />
          <TimerRow trigger={timer(null, fromNow(30 * DAY_S))} {...NOTHING} />
        </div>
      </Panel>
      <Panel label="Timer">
        <ArmedTimer
          timer={timer('Check the tide table', fromNow(2 * DAY_S), {
            recurrence: { kind: 'cron', expr: '0 6 * * 6', tz: 'Europe/Oslo' },
            note: 'Compare the harbour office’s table with ours. If the low water at pier 3 differs by more than ten minutes, tell Ines.',
          })}
        />
      </Panel>
      <Panel label="Timers that are over">
        <EndedTimer timer={timer(null, fromNow(-60), { status: 'delivered' })} />
        <EndedTimer timer={timer(null, null, { status: 'cancelled' })} />
        <EndedTimer timer={undefined} />
      </Panel>
      <Panel label="Running automation">
        <LiveAutomation
          threadId="thread"
          device={undefined}
          automation={automation('Watch the harbour office’s feed for new sailings', {
            ...{ runningJobHandle: 'now', runsTotal: 212, consecutiveFailures: 2, lastRunAt: fromNow(-900) },
            ...{ note: 'The feed answers slowly while the officer on duty has lunch.', wakeOnExit: 'failure' },
            command: 'node scripts/feed.js --diff --quiet --timeout 90 --zone Europe/Oslo --from "Skerry Pier 3"',
          })}
          runs={[
            run('now', 'running', fromNow(-38), null),
            run('late', 'failed', fromNow(-900), fromNow(-810)),
            run('first', 'completed', fromNow(-1800), fromNow(-1788)),
          ]}
        />
      </Panel>
      <Panel label="Automation that waits for its first run">
        <LiveAutomation
          threadId="thread"
          device={undefined}
          automation={automation('Nightly import', { nextRunAt: fromNow(DAY_S) })}
          runs={[]}
        />
      </Panel>
    </>
  );
}
