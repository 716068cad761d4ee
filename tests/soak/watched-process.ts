import { WebSocket } from 'ws';
import { wait } from './time';

/** How long a connection may take to close. */
const CLOSING_MS = 100;

/** Connects to a process that was started with `--inspect`, to see what it holds. */
export async function watchProcess(inspector: string) {
  const socket = new WebSocket(inspector);
  await new Promise((resolve, reject) => socket.once('open', resolve).once('error', reject));
  const waiting = new Map<number, (result: { result?: { value: unknown } }) => void>();
  socket.on('message', (data) => {
    const { id, result } = JSON.parse(data.toString());
    waiting.get(id)?.(result);
    waiting.delete(id);
  });
  let lastId = 0;
  const send = (method: string, params = {}) =>
    new Promise<{ result?: { value: unknown } }>((resolve) => {
      waiting.set(++lastId, resolve);
      socket.send(JSON.stringify({ id: lastId, method, params }));
    });
  const evaluate = async <Value>(expression: string) =>
    (await send('Runtime.evaluate', { expression, returnByValue: true })).result?.value as Value;

  return {
    script: await evaluate<string>('process.argv[1]'),
    /**
     * Returns what keeps the process's event loop alive, by kind. Connections without a request are closed first: servers
     * keep them for the next one, and how many there are says only how much went on at once.
     */
    async resources() {
      await evaluate('for (const handle of process._getActiveHandles()) handle.closeIdleConnections?.()');
      await wait(CLOSING_MS);
      return evaluate<string[]>('process.getActiveResourcesInfo()');
    },
    /** Returns how many bytes the process holds, without garbage. */
    async heap() {
      for (let time = 0; time < 3; time++) await send('HeapProfiler.collectGarbage');
      return evaluate<number>('process.memoryUsage().heapUsed');
    },
    close: () => socket.close(),
  };
}

export type WatchedProcess = Awaited<ReturnType<typeof watchProcess>>;
