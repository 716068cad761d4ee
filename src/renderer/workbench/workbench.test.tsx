/*
 * Runs the workbench in a real browser page against a stubbed bridge, fetch and WebSocket. Every
 * test begins signed in with one thread on the list. A test steers the gateway through
 * `answerPost`, which decides the fate of the next POST, and through `socket`, which pushes
 * frames; `posts` records what was sent. All three are set up afresh or replaced before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../styles/app.css';
import { start } from './store';
import { Workbench } from './workbench';

const ID = '3f1c2b4a-0000-4000-8000-000000000001';
const thread = { id: ID, status: 'running', prompt: 'Count', updated_at: '2026-01-02T03:04:05.000Z' };

/** Every request that changes something, and what becomes of the next one. */
let posts: { path: string; body: unknown }[] = [];
let answerPost: () => Promise<Response>;
let socket: FakeSocket;

class FakeSocket {
  readonly OPEN = 1;
  /**
   * Open from the start, so code that looks at the state can use the socket at once.
   */
  readyState = 1;
  onopen?: () => void;
  onmessage?: (event: { data: string }) => void;
  constructor() {
    // The latest socket made is the one that the tests push frames through.
    socket = this;
    // Put off to a microtask, so that whoever made the socket has time to set onopen.
    queueMicrotask(() => this.onopen?.());
  }
  close() {}
  receive(frame: object) {
    this.onmessage?.({ data: JSON.stringify(frame) });
  }
}

const accept = async () => Response.json({});

beforeEach(async () => {
  posts = [];
  answerPost = accept;
  const bridge = { getAuthToken: async () => 'token', setToolboxConfig: async () => {}, onPowerResume: () => () => {} };
  vi.stubGlobal('desktopBridge', bridge);
  vi.stubGlobal('WebSocket', FakeSocket);
  // POSTs are recorded and answered by the test. Any other request gets an empty page of events or
  // the list with the one thread, depending on its path.
  vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit) => {
    const path = new URL(url).pathname;
    if (method === 'POST') {
      posts.push({ path, body: JSON.parse(String(body)) });
      return answerPost();
    }
    return Response.json(path.endsWith('/events') ? { events: [], has_more: false } : { tasks: [thread] });
  });
  // The stubs must stand before this call, which reads the token and asks for the list.
  await start();
  await render(<Workbench />);
});

afterEach(() => {
  vi.unstubAllGlobals();
});

test('keeps what was typed when a send fails, and then sends it as the same message', async () => {
  const box = page.getByRole('textbox', { name: 'Message' });
  answerPost = () => Promise.reject(new TypeError('Failed to fetch'));
  // Shift and Enter breaks the line; Enter alone sends.
  await userEvent.type(box, 'Hello{Shift>}{Enter}{/Shift}there{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('The gateway could not be reached.');
  await expect.element(box).toHaveValue('Hello\nthere');

  answerPost = accept;
  await userEvent.type(box, '{Enter}');
  await expect.element(box).toHaveValue('');
  expect(page.getByRole('alert').elements()).toEqual([]);
  expect(posts).toHaveLength(2);
  // The whole body is compared, ids included: equal ids are what makes the second send a repeat
  // and not a new message.
  expect(posts[1]).toEqual(posts[0]);
  expect(posts[0]).toMatchObject({ path: '/api/tasks', body: { prompt: 'Hello\nthere' } });
});

test('takes the next message while one is on its way', async () => {
  const box = page.getByRole('textbox', { name: 'Message' });
  const answer = Promise.withResolvers<Response>();
  // Stays pending until the test rejects it, which holds the first send under way.
  answerPost = () => answer.promise;
  await userEvent.type(box, 'one{Enter}two{Enter}');
  // The second Enter doesn't send while 'one' is on its way, so 'two' stays in the box.
  await expect.element(box).toHaveValue('two');
  answer.reject(new TypeError('Failed to fetch'));
  // The failed text comes back in front of what was typed since.
  await expect.element(box).toHaveValue('one\ntwo');
});

test('one refused call does not end the session', async () => {
  answerPost = async () => {
    // Swapped before the refusal is returned, so exactly one call is refused and the next goes
    // through.
    answerPost = accept;
    return Response.json({ detail: { code: 'UNAUTHORIZED', message: 'No', retryable: false } }, { status: 401 });
  };
  await userEvent.type(page.getByRole('textbox', { name: 'Message' }), 'Hello{Enter}');
  await expect.element(page.getByRole('log', { name: 'Transcript' })).toBeEmptyDOMElement(); // the new thread is open
  // Typed once but posted twice: the refused call and its repeat.
  expect(posts).toHaveLength(2);
});

test('keeps streamed text in view until the reader scrolls away', async () => {
  await page.getByRole('list', { name: 'Threads' }).getByRole('button').click();
  const stream = (chunk: string) => socket.receive({ type: 'task.stream', durable: false, event_id: ID, chunk });
  // Enough lines to overflow the frame, which is checked below; without overflow the scroll checks
  // would prove nothing.
  for (let line = 1; line <= 200; line++) stream(`line ${line}\n`);
  const transcript = page.getByRole('log', { name: 'Transcript' });
  await expect.element(transcript).toHaveTextContent('line 200');

  const frame = transcript.element().parentElement as HTMLElement;
  // How many pixels of the log lie below the visible frame; 0 means its end is in view.
  const endBelowFrame = () =>
    Math.round(transcript.element().getBoundingClientRect().bottom - frame.getBoundingClientRect().bottom);
  expect(frame.scrollHeight).toBeGreaterThan(frame.clientHeight);
  expect(endBelowFrame()).toBe(0);

  frame.scrollBy(0, -500);
  expect(endBelowFrame()).toBe(500);
  const top = transcript.element().getBoundingClientRect().top;
  stream('and one more\n');
  await expect.element(transcript).toHaveTextContent('and one more');
  // The new line grows the log below the reader, and the text being read doesn't move.
  expect(transcript.element().getBoundingClientRect().top).toBe(top);
});
