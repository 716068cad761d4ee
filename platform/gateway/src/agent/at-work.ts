import { nextTime } from '../resources/triggers';
import type { Scenario } from './conversation';

const MINUTES_S = 180;

/** Prints 20,000 lines in this many seconds, and then fails. */
const printLines = (seconds: number) => `for n in $(seq 20000); do
  printf '\\e[3%dmboat %d\\e[0m of 20000 has left the \\e[1mharbour\\e[0m\\n' $((n % 6 + 1)) $n
  [ $((n % 1000)) -ne 0 ] || sleep ${seconds / 20}
done
echo 'One boat is missing.' >&2
exit 2`;

/** Succeeds twice, and fails the third time. */
const countRuns = (id: string) => `runs="\${TMPDIR:-/tmp}/vorn-runs-${id}"
echo run >> "$runs"
count=$(wc -l < "$runs")
echo "Tide table read $count times."
test "$count" -ne 3`;

/**
 * Starts everything at once: a command that prints for half a minute and fails, an automation every 20 seconds, two
 * subagents that work for three minutes, and a timer for each Saturday. With "work 5", all of it takes five seconds at
 * most.
 */
export const work: Scenario = async (conversation) => {
  const seconds = Number(/\d+/.exec(conversation.message)?.[0] ?? MINUTES_S);
  const { device, place } = conversation;
  if (!device) return conversation.say('That needs a device that is connected.');
  const { gateway, automations, triggers, userId, threadId } = place;
  const now = gateway.clock.now();

  const command = printLines(Math.min(seconds, 30));
  await conversation.callTool('bash', { command, wait_seconds: 0.1 }, 'I let the boats out.');

  const every_seconds = Math.min(seconds, 20);
  await conversation.callOwnTool('schedule_job', { title: 'Read the tide table' }, 'I keep an eye on the tide.', () => {
    const { id } = automations.add(userId, {
      task_id: threadId,
      handle: 'tide',
      command: countRuns(gateway.newId()),
      device: device.slug,
      title: 'Read the tide table',
      note: 'The harbour office changes it without a word.',
      wake_on_exit: 'failure',
      recurrence: { kind: 'interval', every_seconds },
      next_run_at: gateway.clock.timestamp(now + every_seconds * 1000),
    });
    return { outcome: 'success', text: 'Scheduled.', metadata: { type: 'schedule_job', automation_id: id } };
  });

  await conversation.callOwnTool('schedule', { title: 'Count the boats' }, 'And I count them on Saturdays.', () => {
    const recurrence = { kind: 'cron', expr: '0 6 * * 6', tz: 'Europe/Oslo' } as const;
    const note = 'Also those that are on land.';
    const deadline = gateway.clock.timestamp(nextTime(recurrence, now, now));
    triggers.arm(userId, threadId, { kind: 'timer', title: 'Count the boats', note, recurrence }, deadline);
    return { outcome: 'success', text: 'Set.' };
  });

  for (const prompt of ['Find every berth that is too short', 'Ask each boat for its papers']) {
    await conversation.sendOut('mate', prompt, 'That is for someone else.', lookAroundFor(seconds));
  }
  return conversation.say('All of that goes on by itself now.');
};

/** Starts ten commands that print a line each second until they are stopped. "jobs 3" starts three. */
export const startCommands: Scenario = async (conversation) => {
  const count = Number(/\d+/.exec(conversation.message)?.[0] ?? 10);
  for (let pier = 1; pier <= count; pier++) {
    const command = `while sleep 1; do echo "All quiet at pier ${pier}."; done`;
    await conversation.callTool('bash', { command, wait_seconds: 0.1 }, `I watch pier ${pier}.`);
  }
  await conversation.say('I keep watch.');
};

const lookAroundFor =
  (seconds: number): Scenario =>
  async (conversation) => {
    const { clock } = conversation.place.gateway;
    const end = clock.now() + seconds * 1000;
    for (let pier = 1; clock.now() < end; pier++) {
      const command = `sleep ${Math.min(seconds / 5, 4)}; echo "Nothing at pier ${pier}."`;
      await conversation.callTool('bash', { command, wait_seconds: 60 }, `I go to pier ${pier}.`);
    }
    await conversation.say('I have been everywhere.');
  };
