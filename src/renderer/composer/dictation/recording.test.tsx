/*
 * Runs `startRecording` against the browser's own `MediaRecorder`, with `getUserMedia` replaced by
 * a stream that an `AudioContext` makes. The tests share `microphone`, and check after a stop, a
 * cancel and a failed start that none of its tracks is live.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MicrophoneDeniedError, startRecording } from './recording';

const getUserMedia = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
let microphone: MediaStream;
const isOpen = () => microphone.getTracks().some(({ readyState }) => readyState === 'live');

beforeEach(() => {
  microphone = new AudioContext().createMediaStreamDestination().stream;
  getUserMedia.mockReset().mockResolvedValue(microphone);
});

test('what is recorded comes once, and the microphone is free', async () => {
  const recording = await startRecording();
  expect(isOpen()).toBe(true);
  await new Promise((resolve) => setTimeout(resolve, 200));
  const audio = await recording.stop();
  expect(audio.size).toBeGreaterThan(0);
  expect(audio.type).toBe('audio/webm;codecs=opus');
  expect(isOpen()).toBe(false);
});

test('a microphone that is unplugged leaves what was said before', async () => {
  const start = vi.spyOn(MediaRecorder.prototype, 'start');
  const recording = await startRecording();
  await new Promise((resolve) => setTimeout(resolve, 200));
  // With all its tracks ended, the recorder stops by itself, as it does when the device is pulled
  // out.
  for (const track of microphone.getTracks()) track.stop();
  // `mock.contexts` holds the `this` of each call, here the recorder that `startRecording` keeps
  // to itself.
  const [recorder] = start.mock.contexts as MediaRecorder[];
  await vi.waitUntil(() => recorder?.state === 'inactive');
  expect((await recording.stop()).size).toBeGreaterThan(0);
});

test('a recording that is cancelled, or cannot start, frees the microphone', async () => {
  (await startRecording()).cancel();
  expect(isOpen()).toBe(false);

  // The tracks of the first stream have ended for good. Without a fresh one, `isOpen()` would be
  // false even if the failed start released nothing.
  microphone = new AudioContext().createMediaStreamDestination().stream;
  getUserMedia.mockResolvedValue(microphone);
  vi.spyOn(MediaRecorder.prototype, 'start').mockImplementationOnce(() => {
    throw new DOMException('No encoder', 'NotSupportedError');
  });
  await expect(startRecording()).rejects.toThrow('No encoder');
  expect(isOpen()).toBe(false);
});

test('a refusal is told from a microphone that is not there', async () => {
  getUserMedia.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  await expect(startRecording()).rejects.toThrow(MicrophoneDeniedError);
  getUserMedia.mockRejectedValueOnce(new DOMException('None', 'NotFoundError'));
  await expect(startRecording()).rejects.toThrow('None');
});
