import { spawn } from 'node:child_process';
import { text } from 'node:stream/consumers';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';

/** Turns speech into text with a command that is given at the start, since the gateway can't do so itself. */
export function serveTranscription({ http, transcriber }: Gateway) {
  http.on('POST /api/transcribe *', async ({ bytes, signal }) => {
    if (!transcriber) {
      throw new GatewayError(503, 'TRANSCRIPTION_UNAVAILABLE', 'This gateway has no program that understands speech.');
    }
    return { text: await transcribe(transcriber, bytes, signal) };
  });
}

async function transcribe(command: string, recording: Uint8Array, signal: AbortSignal): Promise<string> {
  const program = spawn(command, { shell: true, signal, stdio: ['pipe', 'pipe', 'inherit'] });
  const ended = new Promise<number | null>((resolve, reject) => program.on('error', reject).on('close', resolve));
  // A program may close its input early. Its exit code tells whether it failed.
  program.stdin.on('error', () => {});
  program.stdin.end(recording);
  const [words, code] = await Promise.all([text(program.stdout), ended]);
  if (code !== 0) throw new GatewayError(502, 'TRANSCRIPTION_FAILED', 'The recording could not be understood.');
  return words.trim();
}
