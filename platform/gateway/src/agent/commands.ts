import type { Devices } from '../resources/devices';
import type { CommandEnd, Process } from '../resources/jobs';
import type { Gateway } from '../server/gateway';
import type { Caller } from '../server/sign-ins';

interface Options {
  /** The folder to start in. Without it, the command starts in the device's usual one. */
  workdir?: string;
  onOutput(text: string): void;
}

/** Starts a shell command on a device. */
export function startCommand(
  { closing }: Gateway,
  devices: Devices,
  device: Caller,
  command: string,
  { workdir, onOutput }: Options,
): Process {
  const stopped = new AbortController();
  const signal = AbortSignal.any([stopped.signal, closing]);
  const end = devices
    .run(device, { operation: 'proc.bash', version: 2, input: { command } }, { signal, workdir, onOutput })
    .then((result) => result as unknown as CommandEnd)
    .catch((error: Error): CommandEnd => {
      if (!signal.aborted) onOutput(`${error.message}\n`);
      return { exit_code: 1, output: null };
    });
  return { end, stop: () => stopped.abort() };
}
