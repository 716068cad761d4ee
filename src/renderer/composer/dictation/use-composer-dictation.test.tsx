/*
 * Follows dictation from the held Space to the draft or a toast, through the app's store, recorder
 * and transport; `fetch`, the microphone and the clock are replaced. `Editor` shows the hook's
 * state as the textarea's label, so that tests can wait for "listening" by name. What happens
 * after the release depends on what `fetched` answers, and is read from `draft()` and `toasts()`.
 */
import { useRef } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { endSession, startSession } from '../../store/session/running-session';
import { forgetUser } from '../../store/sign-in/end-sign-in';
import { openTestWindow } from '../../store/test-window';
import { useComposerDictation } from './use-composer-dictation';

const draft = () => useStore.getState().inputDraft('home');
const fetched = vi.fn<typeof fetch>();
const toasts = () => useStore.getState().toasts;

let screen: Awaited<ReturnType<typeof render>>;

function Editor() {
  const editor = useRef<HTMLTextAreaElement>(null);
  const { state, ...handlers } = useComposerDictation('home', editor, true);
  return <textarea ref={editor} {...handlers} aria-label={state} />;
}

async function holdSpace() {
  await page.getByRole('textbox').click();
  await userEvent.keyboard('{ >}');
  // Recording starts once Space has been down for 500 ms.
  await vi.advanceTimersByTimeAsync(500);
}

async function dictate() {
  await holdSpace();
  await expect.element(page.getByRole('textbox', { name: 'listening' })).toBeVisible();
  // A recording released before 300 ms is thrown away, so the clock has to get that far first.
  await vi.advanceTimersByTimeAsync(300);
  await userEvent.keyboard('{/ }');
}

const refusal = (status: number, code: string, retryable = false) =>
  Response.json({ detail: { code, message: 'No ears', retryable } }, { status });

beforeEach(async () => {
  openTestWindow({ store: useStore });
  vi.stubGlobal('fetch', fetched.mockReset());
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(
    async () => new AudioContext().createMediaStreamDestination().stream,
  );
  screen = await render(<Editor />);
  // `performance` is faked along with the timers, so that durations measured with it advance in
  // step with them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
});
afterEach(() => void vi.useRealTimers());

test('a connection that breaks costs no words, however long it is gone', async () => {
  fetched.mockRejectedValue(new TypeError('Failed to fetch'));
  await dictate();
  await vi.waitFor(async () => {
    // Each round moves the clock on by a second, so the pauses between the requests pass without
    // real waiting.
    await vi.advanceTimersByTimeAsync(1000);
    expect(toasts()).toMatchObject([{ title: "Couldn't transcribe your speech", actions: [{ label: 'Try again' }] }]);
  });
  // Five requests have failed before the one toast appears.
  expect(fetched).toHaveBeenCalledTimes(5);
  fetched.mockResolvedValue(Response.json({ text: 'Dear guests' }));
  toasts()[0]?.actions?.[0]?.onClick();
  await vi.waitFor(() => expect(draft()).toBe('Dear guests'));
  // The click sends the same body as the failed requests did, so the set has a single entry: the
  // speech is neither lost nor recorded again.
  const sent = fetched.mock.calls.map(([, init]) => init?.body);
  expect(new Set(sent).size).toBe(1);
});

// Both answers carry `retryable: false`. Their 5xx status alone brings neither a second request
// nor a "Try again".
test.each([
  ['no speech recognition', () => refusal(503, 'TRANSCRIPTION_UNAVAILABLE'), 'Dictation unavailable'],
  ['nothing understood', () => refusal(502, 'TRANSCRIPTION_FAILED'), 'No ears'],
])('a gateway with %s is asked once', async (_, answer, title) => {
  fetched.mockImplementation(async () => answer());
  await dictate();
  await vi.waitFor(() => expect(toasts()).toMatchObject([{ title, type: 'error' }]));
  expect(toasts()[0]).not.toHaveProperty('actions');
  expect(fetched).toHaveBeenCalledOnce();
});

test('a refused microphone is told', async () => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('', 'NotAllowedError'));
  await holdSpace();
  await vi.waitFor(() => expect(toasts()).toMatchObject([{ title: 'Microphone access denied' }]));
  await userEvent.keyboard('{/ }');
});

// `onError` turns the 401 into a plain `Error`, which `report` counts as worth another try, so the
// toast gets the action and holds the recording.
test('a recording that the gateway refuses because the sign-in has run out waits for its speaker', async () => {
  fetched.mockImplementation(async () => refusal(401, 'UNAUTHORIZED'));
  await dictate();
  await vi.waitFor(() => expect(toasts()).toMatchObject([{ holds: 'What you dictated' }]));
  // The composer and its session are both gone before the click. The retry works because it keeps
  // the audio itself and asks for the session only when it runs.
  await screen.unmount();
  endSession();
  startSession();
  fetched.mockResolvedValue(Response.json({ text: 'Dear guests' }));
  toasts()[0]?.actions?.[0]?.onClick();
  await vi.waitFor(() => expect(draft()).toBe('Dear guests'));
});

test('words that come after the user has signed out go nowhere', async () => {
  // Held open so that the sign-out falls between the request and its words.
  const answer = Promise.withResolvers<Response>();
  fetched.mockReturnValue(answer.promise);
  await dictate();
  await vi.waitFor(() => expect(fetched).toHaveBeenCalled());
  await screen.unmount();
  forgetUser(useStore.setState);
  const text = vi.fn(async () => ({ text: 'Dear guests' }));
  // A handmade response, because its `json` can be watched: that call shows that the words have
  // arrived and were read.
  answer.resolve({ ok: true, status: 200, headers: new Headers(), json: text } as unknown as Response);
  await vi.waitFor(() => expect(text).toHaveBeenCalled());
  // Lets the steps after `json` finish; otherwise the checks that nothing happened could pass too
  // early.
  await vi.advanceTimersByTimeAsync(0);
  expect(draft()).toBe('');
  expect(toasts()).toEqual([]);
});

test('a dictation that another user cuts short by signing in is not sent in their name', async () => {
  const closeMicrophone = vi.spyOn(MediaStreamTrack.prototype, 'stop');
  await holdSpace();
  await expect.element(page.getByRole('textbox', { name: 'listening' })).toBeVisible();
  await vi.advanceTimersByTimeAsync(300);
  forgetUser(useStore.setState);
  startSession();
  // A session is started again by now, so it is the check for the same user that has to hold the
  // audio back.
  useStore.setState({ sidebarScopeKey: 'grace::local' });
  // Unmounting ends the recording and passes it on as speech, which here happens after the other
  // user's sign-in.
  await screen.unmount();
  await vi.waitFor(() => expect(closeMicrophone).toHaveBeenCalled());
  await vi.advanceTimersByTimeAsync(0);
  expect(fetched).not.toHaveBeenCalled();
  expect(toasts()).toEqual([]);
});
