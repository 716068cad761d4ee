import { callRaw } from './raw-call';
import type { RestConfig } from './rest-request';
import { z } from './z';

export const TRANSCRIBE_PATH = '/api/transcribe';

export const TranscriptionSchema = z.object({ text: z.string() });

/** What the user said in a recording. */
export async function transcribe(config: RestConfig, audio: Blob, signal?: AbortSignal): Promise<string> {
  const body = { data: audio, contentType: audio.type || 'audio/webm' };
  const response = await callRaw(config, { method: 'POST', path: TRANSCRIBE_PATH, body, signal });
  return TranscriptionSchema.parse(await response.json()).text;
}
