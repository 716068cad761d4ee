import { startCommand } from './commands';
import type { Tool } from './tools';

/** So long the agent waits for a command. */
const PATIENCE_MS = 1000;

/** Runs a shell command. One that takes long goes on as a job, whose end wakes the thread. */
export const bash: Tool = async (
  { command },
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
  const exit_code = await Promise.race([process.exitCode, clock.wait(PATIENCE_MS, signal)]);
  signal.removeEventListener('abort', process.stop);

  if (typeof exit_code === 'number') {
    const duration_ms = clock.now() - start;
    const metadata = { type: 'bash', exit_code, output_truncated: false, duration_ms, stdout: output };
    return { outcome: exit_code === 0 ? 'success' : 'error', text: output, metadata };
  }
  const earlier = jobs.records.list(userId).filter((job) => job.origin_task_id === threadId);
  const handle = `job-${earlier.length + 1}`;
  jobs.run(userId, { ...call, handle, origin_task_id: threadId }, (writeToJob) => {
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
