/*
 * Starts a command on the device and races its end against a time limit. Output gathers in
 * `output` and passes through the replaceable `write`, so one process can report first to the tool
 * call and later to a job. A command that ends in time is answered by `describeEnd`; otherwise
 * `jobs.run` receives the process while it still runs.
 */
import type { CommandOutput } from '../resources/jobs';
import { startCommand } from './commands';
import type { Tool } from './tools';

/** How long the agent waits for a command, unless the call says otherwise. */
const PATIENCE_S = 1;

/** Runs a shell command. If it takes long, it goes on as a job, whose end wakes the thread. */
export const bash: Tool = async (
  { command, wait_seconds },
  { gateway, userId, threadId, device, devices, jobs, workdir, tool_use_id, signal, onOutput },
) => {
  const { clock } = gateway;
  const start = clock.now();
  let output = '';
  let write = (text: string) => {
    output += text;
    onOutput(text);
  };
  const call = { device_id: device.device_id, command: String(command), tool_use_id };
  const process = startCommand(gateway, devices, { userId, deviceId: call.device_id }, call.command, {
    workdir,
    onOutput: (text) => write(text),
  });
  signal.addEventListener('abort', process.stop);
  const patience = new AbortController();
  const longEnough = clock.wait(Number(wait_seconds ?? PATIENCE_S) * 1000, AbortSignal.any([signal, patience.signal]));
  const end = await Promise.race([process.end, longEnough]);
  patience.abort();
  // From here on, stopping the agent no longer stops the command, so a job can outlive the turn.
  signal.removeEventListener('abort', process.stop);
  if (end?.output) return describeEnd(end.exit_code, end.output, clock.now() - start);
  // The end has no output of its own if the run failed. `startCommand` has then sent the error's
  // message through `write`, unless it was stopped.
  if (end) return { outcome: 'error', text: output };

  const earlier = jobs.records.list(userId).filter((job) => job.origin_task_id === threadId);
  const handle = `job-${earlier.length + 1}`;
  jobs.run(userId, { ...call, handle, origin_task_id: threadId }, (writeToJob) => {
    // Hands over the text so far before the switch. Nothing can arrive between the two steps, so
    // no chunk is lost or comes twice.
    writeToJob(output);
    write = writeToJob;
    return process;
  });
  return {
    outcome: 'success',
    text: `It takes longer, and runs on in the background as "${handle}".`,
    metadata: { type: 'spawn_job', handle },
  };
};

function describeEnd(exit_code: number, { segments, truncated, ...totals }: CommandOutput, duration_ms: number) {
  // Segments keep their order across channels: stdout "a", stderr "b", stdout "c" give the text
  // "abc", but "ac" and "b" in the metadata.
  const textOf = (...channels: string[]) =>
    segments
      .filter(({ channel }) => channels.includes(channel))
      .map(({ text }) => text)
      .join('');
  const [stdout, stderr] = [textOf('stdout'), textOf('stderr')];
  const metadata = { type: 'bash', exit_code, output_truncated: truncated, duration_ms, stdout, stderr, ...totals };
  return { outcome: exit_code === 0 ? 'success' : 'error', text: textOf('stdout', 'stderr'), metadata } as const;
}
