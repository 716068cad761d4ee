import type { ScanAnswer } from './contains-secret';
import { findSecret } from './find-secret';

addEventListener('message', async ({ data: text, ports: [asker] }: MessageEvent<string>) => {
  const answer: ScanAnswer = await findSecret(text).then(
    (isFound) => ({ isFound }),
    (error: unknown) => ({ error }),
  );
  asker?.postMessage(answer);
});
