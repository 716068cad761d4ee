export type ScanAnswer = { isFound: boolean } | { error: unknown };

/** How long a scan may take. A megabyte takes a second at most. */
const LONGEST_SCAN_MS = 10_000;

/** Kept for the next text: the rules take longer to load than to run. */
let scanner: Worker | undefined;

/** No credential is shorter. Texts without such a word need no scan, so that "ok" and "go" can be sent in a breath. */
const LONG_WORD = /\S{12}/;

/** Loads the rules, if they aren't loaded yet. */
export function loadSecretRules(): Worker {
  scanner ??= new Worker(new URL('./secret-worker.ts', import.meta.url), { type: 'module' });
  return scanner;
}

/** Whether a text seems to hold a credential. Rejects when that can't be told in time. */
export async function containsSecret(text: string): Promise<boolean> {
  if (!LONG_WORD.test(text)) return false;
  const worker = loadSecretRules();
  const { port1: answers, port2: asker } = new MessageChannel();
  const over = new AbortController();
  try {
    return await new Promise<boolean>((resolve, reject) => {
      const giveUp = (reason: string) => {
        worker.terminate(); // it may be busy with this text for minutes
        if (scanner === worker) scanner = undefined;
        reject(new Error(reason));
      };
      const deadline = setTimeout(() => giveUp('The scan took too long.'), LONGEST_SCAN_MS);
      over.signal.addEventListener('abort', () => clearTimeout(deadline));
      worker.addEventListener('error', ({ message }) => giveUp(message), over);
      answers.onmessage = ({ data }: MessageEvent<ScanAnswer>) => {
        if ('error' in data) reject(data.error);
        else resolve(data.isFound);
      };
      worker.postMessage(text, [asker]);
    });
  } finally {
    over.abort();
    answers.close();
  }
}
