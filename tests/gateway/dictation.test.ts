/*
 * Sends a recording to gateways set up with different shell commands as transcriber, and checks
 * the text or the error that comes back.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { transcribe } from '@vorn/gateway-api/transcription';
import { expect, test } from 'vitest';
import { signIn } from './sign-in';

const recording = new Blob(['  Water the plants\n'], { type: 'audio/webm' });

test.each([
  ['a program that understands it', 'cat', { text: 'Water the plants' }],
  ['a program that gives up', 'exit 1', { status: 502 }],
  ['no program', undefined, { status: 503 }],
])('a recording meets %s', async (_, transcriber, outcome) => {
  const { config } = await signIn(await openGateway({ transcriber }));
  // Wrapping the text in an object lets one toMatchObject below compare both successes and errors.
  // The blank space around it must be gone.
  const heard = transcribe(config, recording).then((text) => ({ text }));
  expect(await heard.catch((error) => error)).toMatchObject(outcome);
});
