/**
 * Records the microphone into one `Blob`. `startRecording` opens the stream and hands it to
 * `record`, which collects the data and waits for the recorder's stop event, whatever caused it.
 * Once the stream is open, a stop, a cancel and a failed start all lead to `release`, which ends
 * the tracks.
 */
const PREFERRED_MIME = 'audio/webm;codecs=opus';

export interface Recording {
  /** Ends the recording, and returns it. */
  stop(): Promise<Blob>;
  cancel(): void;
}

export class MicrophoneDeniedError extends Error {
  override readonly name = 'MicrophoneDeniedError';

  constructor(cause?: unknown) {
    super('Microphone access was denied', { cause });
  }
}

/** Begins to record. The microphone is released when the recording ends or fails to start. */
export async function startRecording(): Promise<Recording> {
  const microphone = await openMicrophone();
  const release = () => {
    for (const track of microphone.getTracks()) track.stop();
  };
  try {
    return record(microphone, release);
  } catch (error) {
    release();
    throw error;
  }
}

async function openMicrophone() {
  try {
    return await navigator.mediaDevices.getUserMedia({ audio: true });
  } catch (error) {
    throw isPermissionDenied(error) ? new MicrophoneDeniedError(error) : error;
  }
}

export function isPermissionDenied(error: unknown) {
  // A missing device, `NotFoundError`, is no refusal and reaches the caller unchanged.
  return error instanceof DOMException && ['NotAllowedError', 'PermissionDeniedError'].includes(error.name);
}

function record(microphone: MediaStream, release: () => void): Recording {
  const mimeType = MediaRecorder.isTypeSupported(PREFERRED_MIME) ? PREFERRED_MIME : undefined;
  const recorder = new MediaRecorder(microphone, { mimeType });
  const chunks: Blob[] = [];
  recorder.addEventListener('dataavailable', ({ data }) => {
    if (data.size > 0) chunks.push(data);
  });
  // The recorder may stop long before `stop` is called, for example when the microphone is unplugged.
  const stopped = new Promise<void>((resolve) => recorder.addEventListener('stop', () => resolve()));
  void stopped.then(release);
  // Without a time slice the data comes when the recorder stops, before its `stop` event, so
  // `chunks` is complete once `stopped` resolves.
  recorder.start();

  const end = () => {
    if (recorder.state !== 'inactive') recorder.stop();
  };
  return {
    async stop() {
      end();
      await stopped;
      return new Blob(chunks, { type: recorder.mimeType || 'audio/webm' });
    },
    cancel() {
      end();
      // Frees the microphone without waiting for the stop event; the `release` that follows it
      // finds ended tracks and changes nothing.
      release();
    },
  };
}
