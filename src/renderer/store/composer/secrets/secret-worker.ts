import { findSecret } from './find-secret';

addEventListener('message', async ({ data: text }: MessageEvent<string>) => {
  postMessage(await findSecret(text));
});
