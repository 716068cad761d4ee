/*
 * Drives `useHoldToDictate` in a small editor, with the recorder, the transcription and the clock
 * faked. Its timing is the core: Space has to be down for 500 ms before recording starts, and a
 * recording released within its first 300 ms is cancelled. The paragraph shows the state and the
 * last words heard. `press` sends real keys, while `types` dispatches synthetic ones and returns
 * false when the hook prevents them.
 */
import { useState } from 'react';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { Recording } from './recording';
import { useHoldToDictate } from './use-hold-to-dictate';

const words = new Blob(['words']);
const recording = { stop: vi.fn(async () => words), cancel: vi.fn() } satisfies Recording;
const startRecording = vi.fn(async (): Promise<Recording> => recording);
const transcribe = vi.fn(async (_audio: Blob) => 'Dear guests');
const onTranscript = vi.fn((_text: string) => {});
const onError = vi.fn((_error: unknown, _retry?: () => void) => {});

function Editor({ enabled = true }) {
  const [heard, setHeard] = useState('');
  const { state, ...handlers } = useHoldToDictate({
    enabled,
    startRecording,
    onSpoken: () => async (audio) => {
      const text = await transcribe(audio);
      setHeard(text);
      onTranscript(text);
    },
    onError,
  });
  return (
    <>
      <textarea {...handlers} />
      <p>
        {state}: {heard}
      </p>
    </>
  );
}

let screen: Awaited<ReturnType<typeof render>>;
const editor = () => page.getByRole('textbox').element() as HTMLTextAreaElement;
const shows = (words: string) => expect.element(page.getByRole('paragraph')).toHaveTextContent(words);
const press = (keys: string) => userEvent.keyboard(keys);
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** Presses Space, and holds it for that time. */
const hold = async (ms: number) => {
  await press('{ >}');
  await pass(ms);
};
const release = () => press('{/ }');
/** Returns whether a key press types something. A held key repeats. */
const types = (key: string, repeat = false) =>
  editor().dispatchEvent(new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true }));
const heldSpaceTypes = () => types(' ', true);

beforeEach(async () => {
  // Forgets the calls of the test before but keeps the default implementations given above.
  vi.clearAllMocks();
  screen = await render(<Editor />);
  await page.getByRole('textbox').click();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
});
afterEach(async () => {
  // A Space still down after a test that failed halfway would carry over into the next one.
  await release();
  vi.useRealTimers();
});

test('a tap types a space; a hold types one, and what is said until the release is transcribed', async () => {
  // One millisecond short of the 500 that start a recording.
  await hold(499);
  await release();
  expect(startRecording).not.toHaveBeenCalled();
  await hold(250);
  // Repeats are held back already during the wait, at 250 ms, so a hold doesn't fill the text with
  // spaces before recording starts.
  expect(heldSpaceTypes()).toBe(false);
  await pass(250);
  await shows('listening:');
  expect(heldSpaceTypes()).toBe(false);
  expect(types('x')).toBe(true);
  await pass(300);
  await release();
  await shows('idle: Dear guests');
  expect(transcribe).toHaveBeenCalledExactlyOnceWith(words);
  // One space from the tap and one from the hold. The synthetic keys insert no text, whatever
  // `types` returned.
  expect(editor().value).toBe('  ');
});

test('who types on while Space is down types spaces, too', async () => {
  await hold(400);
  // Another key before the 500 ms are over gives up the hold. Repeats type again, and nothing
  // starts even after 400 + 600 = 1000 ms.
  types('x');
  expect(heldSpaceTypes()).toBe(true);
  await pass(600);
  expect(heldSpaceTypes()).toBe(true);
  expect(startRecording).not.toHaveBeenCalled();
});

test('a microphone that starts after the release is let go, and nothing is sent of a moment', async () => {
  // Stays pending so that Space is released while the microphone is still opening.
  const microphone = Promise.withResolvers<Recording>();
  startRecording.mockReturnValueOnce(microphone.promise);
  await hold(500);
  await release();
  await shows('idle:');
  microphone.resolve(recording);
  await vi.waitFor(() => expect(recording.cancel).toHaveBeenCalledOnce());

  // 500 ms until the start and 299 of recording, one too few to be sent. This is the second
  // cancel, after that of the late microphone.
  await hold(799);
  await release();
  expect(recording.cancel).toHaveBeenCalledTimes(2);
  expect(transcribe).not.toHaveBeenCalled();
});

test('Escape ends a recording, goes no further, and the held Space begins no other', async () => {
  const beneath = vi.fn();
  await hold(500);
  // Sits on the window, which the key reaches last, so it stays uncalled only if the hook stops
  // the event on its way.
  addEventListener('keydown', beneath);
  onTestFinished(() => removeEventListener('keydown', beneath));
  expect(types('Escape')).toBe(false);
  await shows('idle:');
  expect(beneath).not.toHaveBeenCalled();
  // The rest of the same hold stays without effect: its repeats type nothing, and another 1000 ms
  // start no second recording.
  expect(heldSpaceTypes()).toBe(false);
  await pass(1000);
  await release();
  expect(recording.cancel).toHaveBeenCalledOnce();
  expect(startRecording).toHaveBeenCalledOnce();
});

test('while something is transcribed, Space types and Escape ends the waiting, but not what was said', async () => {
  const answer = Promise.withResolvers<string>();
  transcribe.mockReturnValueOnce(answer.promise);
  await hold(500);
  await pass(300);
  await release();
  await shows('transcribing:');
  expect(types(' ')).toBe(true);
  expect(types('Escape')).toBe(false);
  await shows('idle:');
  // With nothing left to end, the hook lets Escape through to whatever else listens for it.
  expect(types('Escape')).toBe(true);
  answer.resolve('Dear guests');
  await shows('idle: Dear guests');
});

test('nothing is sent of somebody who leaves the field', async () => {
  await hold(500);
  await shows('listening:');
  await pass(300);
  // Leaving the field cancels the recording, although its 300 ms would have been enough to send
  // it.
  editor().blur();
  await vi.waitFor(() => expect(recording.cancel).toHaveBeenCalledOnce());
  await release();
  expect(transcribe).not.toHaveBeenCalled();
});

// Unlike a blur, both ways end the recording with `stop` and still transcribe it.
test.each([
  ['can no longer be written in', () => screen.rerender(<Editor enabled={false} />)],
  ['goes away', () => screen.unmount()],
])('what was said until the field %s is written down, and nothing is recorded any longer', async (_, leave) => {
  await hold(500);
  await shows('listening:');
  await pass(300);
  await leave();
  // Asks the mock and not the paragraph, which is gone after the unmount.
  await vi.waitFor(() => expect(onTranscript).toHaveBeenCalledExactlyOnceWith('Dear guests'));
  expect(recording.stop).toHaveBeenCalledOnce();
  await release();
});

test('a microphone that fails is told once, however long Space is held', async () => {
  startRecording.mockRejectedValueOnce(new Error('busy'));
  await hold(500);
  await shows('idle:');
  // A failed start uses up the hold: repeats stay held back, and no new attempt is made until
  // Space is pressed again.
  expect(heldSpaceTypes()).toBe(false);
  await pass(1000);
  expect(onError).toHaveBeenCalledExactlyOnceWith(new Error('busy'));
  expect(startRecording).toHaveBeenCalledOnce();
});

test('a recording that could not be sent is kept for another try', async () => {
  transcribe.mockRejectedValueOnce(new Error('lost'));
  await hold(500);
  await pass(300);
  await release();
  await vi.waitFor(() => expect(onError).toHaveBeenCalledOnce());
  await shows('idle:');
  // Calls the retry that `onError` got as its second argument.
  onError.mock.lastCall?.[1]?.();
  await shows('idle: Dear guests');
  // The same blob was sent twice, so the second try needed no new recording.
  expect(transcribe.mock.calls.map(([audio]) => audio)).toEqual([words, words]);
});
