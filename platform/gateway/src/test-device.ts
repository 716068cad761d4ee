const PIECES = 10;
const PAUSE_MS = 200;

interface Ports {
  send(frame: object): void;
  after(ms: number, task: () => void): void;
}

/** The operations that this test device supports. */
export const operations = ['fs.list:2', 'fs.read:3', 'fs.write:1', 'proc.bash:2'];

/**
 * Answers for a device, in tests with a clock and random numbers of their own. Its folders are empty, and it forgets
 * what is written. A command prints something at once; with a sleep in it, it runs for two seconds.
 */
export function answerAsDevice(
  { type, request_id, operation, input }: { [name: string]: unknown; input?: { path?: string; command?: string } },
  { send, after }: Ports,
) {
  if (type === 'ping') send({ type: 'pong', request_id });
  if (type !== 'operation.run') return;
  const finish = (result: object) => send({ type: 'operation.done', request_id, result });
  if (operation === 'fs.list') finish({ variant: 'entries', entries: [] });
  if (operation === 'fs.read') finish({ variant: 'not_found' });
  if (operation === 'fs.write') {
    finish({ variant: 'written', path: input?.path, bytes: 0, lines: 0, read_token: 'token' });
  }
  if (operation !== 'proc.bash') return;

  let text = '';
  const print = (pieces: number) => {
    const output = `${pieces} to go\n`;
    text += output;
    send({ type: 'operation.output', request_id, channel: 'stdout', output });
    if (pieces > 0) after(PAUSE_MS, () => print(pieces - 1));
    else {
      const segments = [{ channel: 'stdout', text }];
      const totals = { stdout_total_bytes: text.length, stderr_total_bytes: 0 };
      finish({ variant: 'exited', exit_code: 0, output: { segments, ...totals, truncated: false } });
    }
  };
  print(input?.command?.includes('sleep') ? PIECES : 0);
}
