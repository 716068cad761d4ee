import { type OutputChannel, OutputRing, readOutput } from '../command-output';
import { type Field, nullable, record, text } from '../input';
import { defineOperation, OperationError } from '../operation';
import { resolvePath } from '../paths';
import { startCommand } from '../start-command';

const LONGEST_TIMER_MS = 2 ** 31 - 1;

type Result = { output: ReturnType<OutputRing['toRecord']> } & (
  | { variant: 'exited'; exit_code: number }
  | { variant: 'timed_out'; after_secs: number }
  | { variant: 'cancelled' }
);

const seconds: Field<number> = (value, name) => {
  if (typeof value === 'number' && value > 0) return value;
  throw new OperationError('invalid_input', `"${name}" must be a number above 0`);
};

export const procBash2 = defineOperation({
  name: 'proc.bash',
  version: 2,
  input: record({ command: text, timeout_secs: nullable(seconds) }),
  async run({ command, timeout_secs }, { workdir, signal, output }): Promise<Result> {
    signal.throwIfAborted();
    const running = await startCommand(command, resolvePath(workdir, '.'));
    let end: 'exited' | 'timed_out' | 'cancelled' = 'exited';
    const stop = (why: typeof end) => {
      end = why;
      running.stop();
    };
    const cancel = () => stop('cancelled');
    signal.addEventListener('abort', cancel);
    if (signal.aborted) cancel();
    const timer =
      timeout_secs === null
        ? undefined
        : setTimeout(() => stop('timed_out'), Math.min(timeout_secs * 1000, LONGEST_TIMER_MS));

    const ring = new OutputRing();
    const read = (channel: OutputChannel) =>
      readOutput(running[channel], (piece, bytes) => {
        ring.add(channel, piece, bytes);
        return piece ? output(channel, piece) : undefined;
      });
    const streams = [read('stdout'), read('stderr')];
    const exit_code = await running.exitCode.finally(() => {
      clearTimeout(timer);
      signal.removeEventListener('abort', cancel);
    });
    await Promise.all(streams.map((stream) => stream.finish()));

    const kept = ring.toRecord();
    if (end === 'exited') return { variant: end, exit_code, output: kept };
    if (end === 'timed_out') return { variant: end, after_secs: timeout_secs ?? 0, output: kept };
    return { variant: end, output: kept };
  },
});
