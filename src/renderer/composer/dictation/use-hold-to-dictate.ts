import { type KeyboardEvent, useEffect, useState } from 'react';
import type { Recording } from './recording';

const HOLD_MS = 500;
/** Shorter recordings are dropped: nobody says a word in less. */
const MIN_CLIP_MS = 300;

/** "listening" begins before the microphone has started. */
export type DictationState = 'idle' | 'listening' | 'transcribing';

interface DictationPorts {
  startRecording(): Promise<Recording>;
  /** Called when Space is released. Returns what writes the recording down. */
  onSpoken(): (audio: Blob) => Promise<void>;
  /** `retry` transcribes the same recording once more. It is absent if nothing was recorded. */
  onError(error: unknown, retry?: () => void): void;
}

/** Holding Space in a text field dictates; a tap types a space. The field gets the returned handlers. */
export function useHoldToDictate({ enabled, ...ports }: DictationPorts & { enabled: boolean }) {
  const [state, setState] = useState<DictationState>('idle');
  const [dictation] = useState(() => new HoldToDictate(setState));
  // A prompt of the agent may take the field's place at any time.
  useEffect(() => (enabled ? () => dictation.finish() : undefined), [dictation, enabled]);
  return {
    state,
    onKeyDown(event: KeyboardEvent) {
      if (enabled) dictation.press(event, ports);
    },
    onKeyUp: (event: KeyboardEvent) => dictation.release(event),
    onBlur: () => dictation.abandon(),
  };
}

/**
 * One hold of Space. Its ports are those of the press, so that the text arrives there even if the field shows another
 * thread by then.
 */
interface Hold {
  ports: DictationPorts;
  recording: Recording | null;
  startedAt: number;
}

class HoldToDictate {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private hold: Hold | null = null;
  private isTranscribing = false;
  /** What a held Space does until it is released: type spaces, or dictate and type none. */
  private heldSpace: 'types' | 'dictates' | null = null;

  constructor(private readonly onState: (state: DictationState) => void) {}

  press(event: KeyboardEvent, ports: DictationPorts) {
    if (!isPlainSpace(event)) return this.pressOther(event);
    if (this.hold) return event.preventDefault();
    if (!event.repeat) this.heldSpace = null;
    if (this.heldSpace === null) {
      this.heldSpace = this.isTranscribing ? 'types' : 'dictates';
      clearTimeout(this.timer);
      if (this.heldSpace === 'dictates') this.timer = setTimeout(() => this.begin(ports), HOLD_MS);
    }
    if (event.repeat && this.heldSpace === 'dictates') event.preventDefault();
  }

  private pressOther(event: KeyboardEvent) {
    if (event.key === 'Escape' && (this.hold || this.isTranscribing)) {
      event.preventDefault();
      event.stopPropagation();
      this.isTranscribing = false; // the words still arrive
      this.drop();
    } else if (this.timer !== undefined) {
      this.stopWaiting();
      this.heldSpace = 'types';
    }
  }

  release({ key }: KeyboardEvent) {
    if (key === ' ') this.finish();
  }

  /** Ends a recording, and transcribes it. */
  finish() {
    this.stopWaiting();
    this.heldSpace = null;
    if (this.hold) void this.handIn(this.hold);
  }

  /** Drops what is being recorded. A recording that is being transcribed still arrives. */
  abandon() {
    this.stopWaiting();
    this.heldSpace = null;
    this.drop();
  }

  private stopWaiting() {
    clearTimeout(this.timer);
    this.timer = undefined;
  }

  private drop() {
    this.hold?.recording?.cancel();
    this.hold = null;
    this.tell();
  }

  private async begin(ports: DictationPorts) {
    this.timer = undefined;
    const hold: Hold = { ports, recording: null, startedAt: 0 };
    this.hold = hold;
    this.tell();
    try {
      hold.recording = await ports.startRecording();
      hold.startedAt = performance.now();
      if (this.hold !== hold) hold.recording.cancel();
    } catch (error) {
      if (this.hold !== hold) return;
      this.drop();
      ports.onError(error);
    }
  }

  private async handIn({ ports, recording, startedAt }: Hold) {
    if (!recording || performance.now() - startedAt < MIN_CLIP_MS) return this.drop();
    this.hold = null;
    await this.transcribe(recording.stop(), ports, ports.onSpoken());
  }

  private async transcribe(recorded: Promise<Blob>, ports: DictationPorts, write: (audio: Blob) => Promise<void>) {
    this.isTranscribing = true;
    this.tell();
    let retry: (() => void) | undefined;
    try {
      const audio = await recorded;
      retry = () => void this.transcribe(recorded, ports, write);
      if (audio.size > 0) await write(audio);
    } catch (error) {
      ports.onError(error, retry);
    }
    this.isTranscribing = false;
    this.tell();
  }

  private tell() {
    this.onState(this.hold ? 'listening' : this.isTranscribing ? 'transcribing' : 'idle');
  }
}

function isPlainSpace({ key, metaKey, ctrlKey, altKey, nativeEvent }: KeyboardEvent) {
  return key === ' ' && !metaKey && !ctrlKey && !altKey && !nativeEvent.isComposing;
}
