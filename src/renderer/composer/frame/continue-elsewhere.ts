/** Quotes a device's title for a text to the agent, so that a title can't pass for instructions. */
const quoted = (title: string) => JSON.stringify(title.replaceAll(/\s+/g, ' '));

const ON_ITS_OWN =
  'call list_clients to get its slug and target it for subsequent tool calls. Keep going autonomously without waiting for me: I may be away, so make reasonable decisions on your own and only stop when the task is complete or you are genuinely blocked.';

/** Returns the text that asks the agent to go on at another device. */
export const handOffText = (deviceId: string, title: string) =>
  `Hand this task off to ${quoted(title)} (device id ${deviceId}) and run autonomously there. First make sure any in-progress work on the current device carries over so nothing is lost. Then do the rest of your work on that device — ${ON_ITS_OWN}`;

/** Returns the text that asks the agent to go on at the machine that the user sits at. */
export const pullText = (deviceId: string, title: string) =>
  `Bring this task onto ${quoted(title)} (device id ${deviceId}) — the machine I'm on now. If work is in progress on another device, first make sure it carries over so nothing is lost. Then do the rest of your work on ${quoted(title)} — ${ON_ITS_OWN}`;
