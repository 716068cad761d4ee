import { expect, onTestFinished, test, vi } from 'vitest';
import { endSession, startSession } from './running-session';

test('seven jobs that run are heard in turn, also over a slow line, and leave connections for all else', async () => {
  const open = new Set<string>();
  let most = 0;
  /** Answers with the output of a job that goes on running, but writes nothing more. */
  const answer = async (url: string, { signal }: { signal: AbortSignal }) => {
    const { pathname, searchParams } = new URL(url);
    open.add(pathname);
    most = Math.max(most, open.size);
    signal.addEventListener('abort', () => open.delete(pathname));
    await new Promise((resolve) => setTimeout(resolve, 1200));
    signal.throwIfAborted();
    const body = new ReadableStream({
      start(output) {
        const frame = { offset: Number(searchParams.get('offset')), text: '.' };
        output.enqueue(new TextEncoder().encode(`${JSON.stringify(frame)}\n`));
        signal.addEventListener('abort', () => output.error(signal.reason));
      },
    });
    return new Response(body);
  };
  vi.stubGlobal('fetch', vi.fn(answer));
  onTestFinished(() => void vi.unstubAllGlobals());

  const { store } = startSession();
  onTestFinished(endSession);
  const jobIds = ['a', 'b', 'c', 'd', 'e', 'f', 'g'];
  for (const id of jobIds) store.getState().subscribeJobOutput(id);
  const heard = () => jobIds.filter((id) => store.getState().jobOutputs.get(id));
  await expect.poll(heard, { timeout: 50_000 }).toEqual(jobIds);
  expect(most).toBe(3);
});
