import { onClientRetired } from '@vorn/gateway-api/lockout-signals';
import { expect, test, vi } from 'vitest';
import { createThreadFeedPort } from './thread-feed-socket';

function openPort() {
  const sockets: WebSocket[] = [];
  const port = createThreadFeedPort({
    clientVersion: '1',
    url: (threadId) => `ws://gateway/${threadId}`,
    token: () => 'secret',
    getPinnedThreadIds: () => [],
    createSocket(url) {
      const socket = { url, close() {} } as unknown as WebSocket;
      sockets.push(socket);
      return socket;
    },
  });
  const calls: unknown[] = [];
  /** Opens a feed, and records the calls of its handlers under `name`. */
  const open = (name: string, threadId = 'thread') =>
    port.open(threadId, {
      onOpen: () => calls.push([name, 'open']),
      onConnected: ({ head_seq }) => calls.push([name, 'connected', head_seq]),
      onEvent: ({ type }) => calls.push([name, type]),
      onDisconnect: (kind) => calls.push([name, kind]),
    });
  const receive = (frame: unknown) => sockets.at(-1)?.onmessage?.({ data: JSON.stringify(frame) } as MessageEvent);
  const lose = (code: number) => sockets.at(-1)?.onclose?.({ code, reason: '' } as CloseEvent);
  return { port, sockets, calls, open, receive, lose };
}

test('hands on what can be read, to whoever opened the thread last', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { sockets, calls, open, receive } = openPort();
  open('first');
  sockets[0]?.onopen?.({} as Event);
  const task = { id: '00000000-0000-4000-8000-000000000001', status: 'running', prompt: '', updated_at: '2026-01-01' };
  receive({ type: 'connected', head_seq: 7, task });
  receive({ type: 'connected', head_seq: 7 });
  open('second');
  for (const frame of [null, 'text', { type: 'task.stream', durable: false }]) receive(frame);
  const event_id = '00000000-0000-4000-8000-000000000002';
  receive({ type: 'task.stream.reset', durable: false, event_id });
  expect(sockets).toHaveLength(1);
  expect(calls).toEqual([
    ['first', 'open'],
    ['first', 'connected', 7],
    ['second', 'task.stream.reset'],
  ]);
  expect(warn.mock.calls.map(([text]) => text)).toEqual(
    expect.arrayContaining(['[thread-feed] malformed connected frame', '[thread-feed] malformed event']),
  );
});

test('opens refused sockets again when asked, and closes without a word', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { port, sockets, calls, open, lose } = openPort();
  open('a');
  lose(4001);
  open('a');
  lose(4001);
  port.rearm('thread');
  port.close('thread');
  port.rearm('thread');
  expect(sockets).toHaveLength(3);
  expect(calls).toEqual([
    ['a', 'paused'],
    ['a', 'paused'],
  ]);
});

test('says when the gateway no longer serves this version', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const retired = vi.fn();
  onClientRetired(retired);
  const { calls, open, lose } = openPort();
  open('a');
  lose(4426);
  expect(retired).toHaveBeenCalledOnce();
  expect(calls).toEqual([['a', 'terminal']]);
});
