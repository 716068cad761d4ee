import type { Gateway } from '../frame/gateway';
import { GatewayError } from '../frame/gateway-error';
import type { Caller } from '../frame/sign-ins';
import type { Devices } from '../resources/devices';
import type { Process } from '../resources/jobs';
import { imitateCommand } from './imitated-commands';

interface Options {
  /** Where it starts; else in the device's usual folder. */
  workdir?: string;
  onOutput(text: string): void;
}

/** Starts a shell command on a device. */
export function startCommand(
  { clock, closing }: Gateway,
  devices: Devices,
  device: Caller,
  command: string,
  { workdir, onOutput }: Options,
): Process {
  const stopped = new AbortController();
  const signal = AbortSignal.any([stopped.signal, closing]);
  const exitCode = devices
    .run(device, { operation: 'proc.bash', version: 2, input: { command } }, { signal, workdir, onOutput })
    .then(({ exit_code }) => Number(exit_code ?? 1))
    .catch((error) => {
      const isUnknown = error instanceof GatewayError && error.code === 'OPERATION_UNSUPPORTED';
      if (isUnknown) return imitateCommand(command, { clock, signal, onOutput });
      throw error;
    })
    .catch((error: Error) => {
      if (!signal.aborted) onOutput(`${error.message}\n`);
      return 1;
    });
  return { exitCode, stop: () => stopped.abort() };
}
