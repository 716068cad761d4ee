import { type ReactNode, useState } from 'react';
import { Button } from '../../components/ui/controls/button';
import { sampleAutomation, sampleJob, sampleTimer } from '../rows/sample-work';
import { AutomationRow } from './automation-row';
import { LiveAutomation } from './automation-tab-view';
import { TimerRow } from './timer-row';
import { ArmedTimer, EndedTimer } from './timer-tab-view';

export const title = 'Timers and automations';

const fromNow = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString();
const DAY_S = 86_400;

const FEED = 'node scripts/feed.js --diff --timeout 90';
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
  const [soon, setSoon] = useState(() => fromNow(10));
  return (
    <>
      <Panel label="Overview">
        <div className="flex flex-col gap-1.5 p-2">
          <AutomationRow
            automation={sampleAutomation('Watch the feed for new sailings', { runningJobHandle: 'a' })}
            {...NOTHING}
          />
          <AutomationRow automation={sampleAutomation('Nightly import', { nextRunAt: fromNow(DAY_S) })} {...NOTHING} />
          <TimerRow trigger={sampleTimer('Look at the build again', soon)} {...NOTHING} />
          <TimerRow
            trigger={sampleTimer(
              'Check the tide table, and tell Ines before the first ferry leaves',
              fromNow(3 * DAY_S),
              {
                recurrence: { kind: 'interval', every_seconds: 900 },
              },
            )}
            {...NOTHING}
          />
          <TimerRow trigger={sampleTimer(null, fromNow(30 * DAY_S))} {...NOTHING} />
        </div>
      </Panel>
      <Button onClick={() => setSoon(fromNow(10))}>Look at the build in ten seconds</Button>
      <Panel label="Timer">
        <ArmedTimer
          timer={sampleTimer('Check the tide table', fromNow(2 * DAY_S), {
            recurrence: { kind: 'cron', expr: '0 6 * * 6', tz: 'Europe/Oslo' },
            note: 'Compare the harbour office’s table with ours. If the low water at pier 3 differs by more than ten minutes, tell Ines.',
          })}
        />
      </Panel>
      <Panel label="Timers that are over">
        <EndedTimer timer={sampleTimer(null, fromNow(-60), { status: 'delivered' })} />
        <EndedTimer timer={sampleTimer(null, null, { status: 'cancelled' })} />
        <EndedTimer timer={undefined} />
      </Panel>
      <Panel label="Running automation">
        <LiveAutomation
          threadId="thread"
          device={undefined}
          automation={sampleAutomation('Watch the harbour office’s feed for new sailings', {
            ...{ runningJobHandle: 'now', runsTotal: 212, consecutiveFailures: 2, lastRunAt: fromNow(-900) },
            ...{ note: 'The feed answers slowly while the officer on duty has lunch.', wakeOnExit: 'failure' },
            command: 'node scripts/feed.js --diff --quiet --timeout 90 --zone Europe/Oslo --from "Skerry Pier 3"',
          })}
          runs={[
            sampleJob(FEED, { handle: 'now', status: 'running', startedAt: fromNow(-38), endedAt: null }),
            sampleJob(FEED, { status: 'failed' }),
            sampleJob(FEED),
          ]}
        />
      </Panel>
      <Panel label="Automation that waits for its first run">
        <LiveAutomation
          threadId="thread"
          device={undefined}
          automation={sampleAutomation('Nightly import', { nextRunAt: fromNow(DAY_S) })}
          runs={[]}
        />
      </Panel>
    </>
  );
}
