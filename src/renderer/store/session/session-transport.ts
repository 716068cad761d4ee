import { createBlobTransport } from '@vorn/gateway-api/blob-transport';
import { transcribe } from '@vorn/gateway-api/transcription';
import { xhrUpload } from '@vorn/gateway-api/xhr-upload';
import { createSessionRest } from '../gateway/rest';
import { currentRuntime } from './running-session';

/** Carries files and recordings to the gateway and back, for as long as the session runs. */
export function createSessionTransport() {
  const runtime = currentRuntime();
  const { config } = createSessionRest(() => currentRuntime() !== runtime);
  const { uploadBlob, downloadBlob } = createBlobTransport(config, { upload: xhrUpload });
  return {
    uploadBlob,
    downloadBlob,
    transcribe: (recording: Blob) => transcribe(config, recording),
  };
}
