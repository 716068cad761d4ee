/*
 * Registers work that happens after the turn: a one-time timer, or an hourly command on the
 * connected device. Both do so inside the callback of callOwnTool, whose return value becomes the
 * tool's answer, and both take their times from the gateway's clock.
 */
import type { Scenario } from './conversation';

const SOON_MS = 10_000;

/** Sets a timer that wakes the thread in ten seconds. */
export const setTimer: Scenario = async (conversation) => {
  const { gateway, triggers, userId, threadId } = conversation.place;
  const title = 'Look after the tea';
  await conversation.callOwnTool('schedule', { title }, 'I set a timer.', () => {
    // Counted from the moment the callback runs, not from the start of the scenario.
    const deadline = gateway.clock.timestamp(gateway.clock.now() + SOON_MS);
    triggers.arm(userId, threadId, { kind: 'timer', title, note: null, recurrence: null }, deadline);
    return { outcome: 'success', text: 'Set.' };
  });
  await conversation.say('You hear from me in ten seconds.');
};

/** Sets up an automation that runs a command every hour, for the first time in ten seconds. */
export const automate: Scenario = async (conversation) => {
  const { gateway, automations, userId, threadId } = conversation.place;
  const { device } = conversation;
  // The automation stores the device's slug, so without a device nothing is scheduled.
  if (!device) return conversation.say('That needs a device that is connected.');
  const command = 'date';
  // The text `1 hour` is only the call's input; the interval that is stored is the 3600 seconds
  // below, so change both together.
  await conversation.callOwnTool('schedule_job', { command, every: '1 hour' }, 'That runs by itself.', () => {
    const { id } = automations.add(userId, {
      task_id: threadId,
      handle: 'clock',
      command,
      device: device.slug,
      title: 'What time is it?',
      note: null,
      wake_on_exit: 'always',
      recurrence: { kind: 'interval', every_seconds: 3600 },
      next_run_at: gateway.clock.timestamp(gateway.clock.now() + SOON_MS),
    });
    return { outcome: 'success', text: 'Scheduled.', metadata: { type: 'schedule_job', automation_id: id } };
  });
  return conversation.say('I tell you the time every hour.');
};
