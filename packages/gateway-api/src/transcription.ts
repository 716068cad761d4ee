import { withReplyDeadline } from './reply-deadline';
import { callRaw, type RestConfig } from './rest-client';
import { classifyUploadRetry, TRANSCRIPTION_RETRY, withRetry } from './retry';
import { z } from './z';

export const TRANSCRIBE_PATH = '/api/transcribe';

export const TranscriptionSchema = z.object({ text: z.string() });

const REPLY_WAIT_MS = 30_000;

/** Returns the text of a recording. The recording is sent again when the connection breaks. */
export function transcribe(config: RestConfig, audio: Blob, signal?: AbortSignal): Promise<string> {
  const body = { data: audio, contentType: audio.type || 'audio/webm' };
  const send = (until: AbortSignal) => callRaw(config, { method: 'POST', path: TRANSCRIBE_PATH, body, signal: until });
  return withRetry(
    async () => {
      // A long recording takes longer to send, and to understand.
      const waitMs = REPLY_WAIT_MS + audio.size;
      const response = await withReplyDeadline(waitMs, send, { signal, clock: config.clock });
      return TranscriptionSchema.parse(await response.json()).text;
    },
    {
      ...TRANSCRIPTION_RETRY,
      signal,
      classify: (error, attempt) => classifyUploadRetry(error, attempt, config.random),
      waitOnline: config.waitForOnline,
      clock: config.clock,
    },
  );
}
