/*
 * Drives a WsTransport with fake sockets, a clock advanced by hand and a network that the tests
 * switch. setUp wires these together and gathers connects, frames and losses in one list, so that
 * their order is checked as well. A typical test opens or loses the newest socket and then lets
 * waitForSocket move the clock until the transport creates another. Jitter is fixed, which makes
 * the measured delays exact.
 */
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { beforeEach, expect, test, vi } from 'vitest';
import { WsTransport, type WsTransportOptions } from './ws-transport';

class FakeSocket {
  readonly OPEN = 1;
  readyState = 0;
  sent: unknown[] = [];
  closedWith: unknown[] | null = null;
  onopen: (() => void) | null = null;
  onmessage: ((event: { data: unknown }) => void) | null = null;
  onclose: ((event: { code: number; reason: string }) => void) | null = null;

  constructor(
    readonly url: string,
    readonly protocols: string[],
  ) {}

  send(text: string) {
    this.sent.push(JSON.parse(text));
  }
  /**
   * Does not call onclose, so a loss that is recorded after this came from the transport itself.
   */
  close(...args: unknown[]) {
    this.readyState = 3;
    this.closedWith = args;
  }

  /**
   * The handlers are called optionally because the transport sets them to null on a socket that it
   * gives up.
   */
  open() {
    this.readyState = 1;
    this.onopen?.();
  }
  /**
   * Strings go out as they are, which lets a test deliver text that is not JSON.
   */
  receive(data: unknown) {
    this.onmessage?.({ data: typeof data === 'string' ? data : JSON.stringify(data) });
  }
  lose(code: number, reason = '') {
    this.readyState = 3;
    this.onclose?.({ code, reason });
  }
}

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

function setUp(options: Partial<WsTransportOptions> = {}) {
  const clock = createDrivenClock();
  const sockets: FakeSocket[] = [];
  const calls: unknown[] = [];
  // The functions do nothing until the transport subscribes, and again after it unsubscribes, so
  // tests may call them at any time.
  const network = { online: true, change: (_online: boolean) => {}, resume: () => {}, answer: vi.fn() };
  const transport = new WsTransport({
    clientVersion: '1.4.179+0a1b2c3',
    clock,
    // Makes the jitter factor 0.5 + 0.5 = 1, so a back-off of 1000 ms lasts just that.
    random: () => 0.5,
    connectivity: {
      isOnline: () => network.online,
      onOnlineChange(listener) {
        network.change = (online) => {
          network.online = online;
          listener(online);
        };
        return () => {
          network.change = () => {};
        };
      },
      onResume(listener) {
        network.resume = listener;
        return () => {
          network.resume = () => {};
        };
      },
      onAnswer(listener) {
        network.answer.mockImplementation(listener);
        return () => network.answer.mockReset();
      },
      // An opening socket reports here too, and so runs the transport's own answer listener. That
      // has no effect, as the transport holds a socket by then.
      tellOfAnswer: () => network.answer(),
    },
    createSocket(url, protocols) {
      const socket = new FakeSocket(url, protocols);
      sockets.push(socket);
      return socket as unknown as WebSocket;
    },
    ...options,
  });
  transport.onConnect = () => calls.push('connected');
  transport.onMessage = (value) => calls.push(value);
  // A loss is stored as an array of code, reason and kind.
  transport.onDisconnect = (...loss) => calls.push(loss);
  const connect = (url = 'ws://gateway/ws/tasks/1', token: string | null = 'secret') => {
    transport.connect(
      () => url,
      () => token,
    );
    return last();
  };
  const last = () => sockets.at(-1) as FakeSocket;
  /** How long it takes until the next socket opens; null when none does within the hour. */
  const waitForSocket = () => {
    // Sockets that exist already do not count. The check comes before each step, so the clock
    // stops at the step that brought the new socket, and a result is a multiple of 25.
    const count = sockets.length;
    for (let ms = 0; ms <= 3_600_000; ms += 25) {
      if (sockets.length > count) return ms;
      clock.advance(25);
    }
    return null;
  };
  return { transport, clock, network, sockets, calls, connect, last, waitForSocket };
}

// The plus sign in the version must be escaped, since a query string would read it as a space. An
// empty token offers no subprotocols at all.
test.each([
  { url: 'ws://g/ws/x', token: 't', expected: ['ws://g/ws/x?client_version=1.4.179%2B0a1b2c3', ['bearer', 't']] },
  { url: 'ws://g/ws/x?a=b', token: '', expected: ['ws://g/ws/x?a=b&client_version=1.4.179%2B0a1b2c3', []] },
])('opens $url with its version and credential', ({ url, token, expected }) => {
  const socket = setUp().connect(url, token);
  expect([socket.url, socket.protocols]).toEqual(expected);
});

test('hands on frames, answers pings itself and sends only on an open socket', () => {
  const { transport, calls, connect } = setUp();
  const socket = connect();
  transport.send('too early');
  socket.open();
  transport.send({ hello: 1 });
  // The numeric id is answered with an empty string. Text that does not parse is dropped, while an
  // array and null are valid JSON and reach the owner.
  for (const frame of [{ type: 'ping', request_id: 'r1' }, { type: 'ping', request_id: 7 }, 'no json', [1], null]) {
    socket.receive(frame);
  }
  expect(calls).toEqual(['connected', [1], null]);
  expect(socket.sent).toEqual([{ hello: 1 }, { type: 'pong', request_id: 'r1' }, { type: 'pong', request_id: '' }]);
});

// 4001 pauses only because the token is still the one that the socket was opened with. Codes in
// neither set of close codes lead to a reconnect.
test.each([
  { code: 4001, kind: 'paused' },
  { code: 4003, kind: 'terminal' },
  { code: 4004, kind: 'terminal' },
  { code: 4426, kind: 'terminal' },
  { code: 4009, kind: 'reconnecting' },
  { code: 4429, kind: 'reconnecting' },
  { code: 1006, kind: 'reconnecting' },
])('a close with $code is $kind', ({ code, kind }) => {
  const { transport, network, sockets, calls, connect, waitForSocket } = setUp();
  connect().lose(code, 'why');
  expect(calls).toEqual([[code, 'why', kind]]);
  if (kind === 'reconnecting') {
    expect(waitForSocket()).toBe(1000);
    return;
  }
  // After a pause or a stop, neither waking up, nor a returning network, nor a request may open a
  // socket. Only rearm allows it again.
  network.resume();
  network.change(false);
  network.change(true);
  transport.requestConnection();
  expect(waitForSocket()).toBeNull();
  transport.rearm();
  expect(sockets).toHaveLength(2);
});

// The seventh wait would be 64 seconds but is held at 30: the larger maxReconnectDelay does not
// apply while attempts fail to open a socket.
test('waits ever longer while no socket opens, and begins anew with the first that does', () => {
  const { connect, last, waitForSocket } = setUp({ maxReconnectDelay: 300_000 });
  connect();
  for (const seconds of [1, 2, 4, 8, 16, 30, 30]) {
    last().lose(1006);
    expect(waitForSocket()).toBe(seconds * 1000);
  }
  last().open();
  last().lose(1006);
  expect(waitForSocket()).toBe(1000);
});

test.each([
  { cap: undefined, seconds: [1, 2, 4, 8, 16, 30, 30] },
  { cap: 300_000, seconds: [1, 2, 4, 8, 16, 32, 64, 128, 256, 300, 300] },
])(
  'leaves a gateway alone that closes sockets at once, for longer each time up to a cap of $cap',
  ({ cap, seconds }) => {
    // The option is left out rather than passed as undefined, which would overwrite the
    // transport's default when the options are spread.
    const { clock, network, connect, last, waitForSocket } = setUp(cap ? { maxReconnectDelay: cap } : {});
    connect();
    for (const expected of seconds) {
      last().open();
      // Less than the 1000 ms after which a socket no longer counts as brief, so the count of
      // brief sockets keeps growing.
      clock.advance(900);
      last().lose(4429);
      // Must not shorten the wait: the last socket did open, so there are no failed attempts and
      // the answer is ignored.
      network.answer();
      expect(waitForSocket()).toBe(expected * 1000);
    }
  },
);

test('comes back soon each time on a network that lets sockets live for seconds, also after an outage', () => {
  const { clock, connect, last, waitForSocket } = setUp({ maxReconnectDelay: 300_000 });
  connect();
  for (let count = 0; count < 9; count++) {
    last().lose(1006);
    waitForSocket();
  }
  for (let count = 0; count < 9; count++) {
    last().open();
    // Past the 1000 ms limit, so both counts are back at zero when the socket is lost. The
    // exponent is then kept from falling to -1, which would halve the delay.
    clock.advance(2000);
    last().lose(1006);
    expect(waitForSocket()).toBe(1000);
  }
});

test('tries at once when the gateway answers again, but only once while it refuses sockets', () => {
  const { clock, network, sockets, connect, last, waitForSocket } = setUp();
  connect();
  for (let count = 0; count < 6; count++) {
    last().lose(1006);
    waitForSocket();
  }
  // Seven sockets exist by now and the wait is 30 seconds. The answer opens the eighth at once and
  // uses up the one early try.
  last().lose(1006);
  network.answer();
  expect(sockets).toHaveLength(8);
  last().lose(1006);
  // These answers take up 10 of the 30 seconds without opening anything.
  for (let count = 0; count < 100; count++) {
    network.answer();
    clock.advance(100);
  }
  expect(sockets).toHaveLength(8);
  expect(waitForSocket()).toBe(20_000); // the rest of the usual wait
  last().open();
  network.answer();
  expect(sockets).toHaveLength(9);
});

test('gives up a silent socket at once, and nothing of it arrives any more', () => {
  const { clock, calls, connect, last, waitForSocket } = setUp();
  const silent = connect();
  silent.open();
  // Every frame counts as a sign of life, even one that does not parse, because its time is noted
  // before it is read. Only the last of the three reaches the owner.
  for (const frame of ['no json', { type: 'ping' }, { type: 'other' }]) {
    clock.advance(89_999);
    silent.receive(frame);
  }
  expect(silent.closedWith).toBeNull();
  clock.advance(90_000);
  expect(silent.closedWith).toEqual([4100, 'liveness-timeout']);
  expect(calls.slice(2)).toEqual([[4100, 'liveness-timeout', 'reconnecting']]);
  expect(waitForSocket()).toBe(1000);
  // The socket was detached when it was given up, so this late close reaches no handler.
  silent.lose(1006); // the browser reports it a minute later
  expect(calls).toHaveLength(3);
  last().open();
  expect(calls.at(-1)).toBe('connected');
});

test('a handshake that gets stuck is tried again', () => {
  const { clock, calls, connect, waitForSocket } = setUp();
  connect();
  clock.advance(15_000);
  expect(calls).toEqual([[undefined, 'connect-timeout', 'reconnecting']]);
  expect(waitForSocket()).toBe(1000);
});

test('follows the network: drops its socket when offline and opens one as soon as online', () => {
  const { network, sockets, calls, connect, last, waitForSocket } = setUp();
  connect().lose(1006);
  // The timer finds the network down and sets no other, so from here only the online event can
  // open a socket.
  network.online = false; // without an event yet: the back-off ends offline
  expect(waitForSocket()).toBeNull();
  network.change(true);
  expect(sockets).toHaveLength(2);
  last().open();
  network.change(false);
  expect(calls.slice(1)).toEqual(['connected', [undefined, 'offline', 'reconnecting']]);
  expect(waitForSocket()).toBeNull();
  network.change(true);
  expect(sockets).toHaveLength(3);
});

test('takes a fresh socket after sleep', () => {
  const { network, calls, connect, waitForSocket } = setUp();
  connect().open();
  network.resume();
  expect(calls).toEqual(['connected', [undefined, 'resume', 'reconnecting']]);
  // Half of the 250 ms over which sockets are spread after sleep, as random gives 0.5.
  expect(waitForSocket()).toBe(125);
});

test('a request to connect ends the back-off and leaves a living socket alone', () => {
  const { transport, clock, sockets, connect, last, waitForSocket } = setUp();
  connect().lose(1006);
  waitForSocket();
  last().lose(1006); // the next socket is due in two seconds
  transport.requestConnection();
  // This call and rearm find a socket in place and do nothing. The old timer was stopped when that
  // socket was created, so no fourth one follows.
  transport.requestConnection();
  transport.rearm();
  clock.advance(2000);
  expect(sockets).toHaveLength(3);
  last().lose(1006);
  // The request also cleared the failures, so the delay is 1 second and not 4.
  expect(waitForSocket()).toBe(1000);
});

test('ends without a word, also from within its own callback', () => {
  const { transport, network, calls, connect, waitForSocket } = setUp();
  connect().open();
  transport.disconnect();
  transport.rearm();
  network.change(true);
  expect(waitForSocket()).toBeNull();
  expect(calls).toEqual(['connected']);

  // The next socket is already scheduled when this callback runs, and disconnect has to cancel it.
  transport.onDisconnect = () => transport.disconnect();
  connect().lose(1006);
  expect(waitForSocket()).toBeNull();
});

test('a token that no socket accepts stops the transport and stays out of the log', () => {
  const { calls, connect, waitForSocket } = setUp({
    createSocket(_url, protocols) {
      // Imitates a browser, which refuses a subprotocol with a space in it and quotes it in the
      // error.
      throw new SyntaxError(`The subprotocol '${protocols[1]}' is invalid.`);
    },
  });
  connect('ws://g', 'se cret');
  expect(calls).toEqual([[undefined, 'invalid token format', 'terminal']]);
  expect(waitForSocket()).toBeNull();
  expect(console.error).toHaveBeenCalledWith(
    expect.any(String),
    "SyntaxError: The subprotocol '[REDACTED]' is invalid.",
  );
});

test('a socket refused for its old token comes back with the new one, also when that was there first', () => {
  let token = 'old';
  const { transport, sockets, calls, waitForSocket } = setUp();
  transport.connect(
    () => 'ws://g/ws/x',
    () => token,
  );
  sockets[0]?.open();
  token = 'new';
  // Leaves the open socket alone, so it still carries the old token when the gateway closes it.
  // The tokens then differ, and the transport reconnects instead of pausing.
  transport.rearm();
  sockets[0]?.lose(4001, 'why');
  expect(calls).toEqual(['connected', [4001, 'why', 'reconnecting']]);
  expect(waitForSocket()).toBe(1000);
  expect(sockets[1]?.protocols).toEqual(['bearer', 'new']);
});
