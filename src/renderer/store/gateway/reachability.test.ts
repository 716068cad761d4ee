/*
 * Checks two signals on a clock moved by hand: returns, which follow an outage that has ended, and
 * renewals, which are asked for when requests stay without a reply although a socket has opened.
 * `setUp` records the times of both, and the tests feed in requests and opened sockets in the
 * order in which a window might see them.
 */
import { abortError } from '@vorn/gateway-api/abort';
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { NoReplyError } from '@vorn/gateway-api/reply-deadline';
import { expect, test } from 'vitest';
import { createReachability } from './reachability';

function setUp() {
  const clock = createDrivenClock();
  const renewals: number[] = [];
  const reachability = createReachability(() => renewals.push(clock.now()), clock);
  const returns: number[] = [];
  reachability.onReturn(() => returns.push(clock.now()));
  const call = (status: number | null, error?: unknown, durationMs = 0, path = '/api/tasks') =>
    reachability.noteCall({ url: `https://gateway.test${path}`, status, error, durationMs });
  /** Requests that begin now get no reply in time. */
  const callInVain = (requests = 1) => {
    // The time passes first, so that requests reported with a duration of 30 s began when this was
    // called.
    clock.advance(30_000);
    for (let request = 0; request < requests; request++) call(null, new NoReplyError(), 30_000);
    clock.advance(0);
  };
  return { clock, reachability, returns, renewals, call, callInVain };
}

// The last number is how many returns are expected. A 503 for a device's path must not count as an
// outage of the gateway, whereas the test with alternating failures relies on a 503 for the
// default path counting as one.
test.each([
  ['no reply', null, new TypeError('Failed to fetch'), 1],
  ['a device out of reach', 503, undefined, 0, '/api/devices/7/fs/fs.list'],
  ['a proxy without its gateway', 502, undefined, 1],
  ['a request that its caller gave up', null, abortError(), 0],
  ['a refusal', 403, undefined, 0],
])('%s, then an answer', (_name, status, error, expected, path?: string) => {
  const { clock, returns, call } = setUp();
  call(status, error, 0, path);
  clock.advance(10_000);
  expect(returns).toHaveLength(0);
  call(200);
  call(200);
  clock.advance(10_000);
  expect(returns).toHaveLength(expected);
});

test('a socket that opens ends an outage, too', () => {
  const { clock, reachability, returns } = setUp();
  reachability.noteOutage();
  reachability.tellOfAnswer();
  clock.advance(1000);
  expect(returns).toHaveLength(1);
});

test('a gateway that fails every other request causes ever fewer returns, but still one in half a minute', () => {
  const { clock, returns, call } = setUp();
  for (let second = 0; second < 600; second++) {
    call(503);
    call(200);
    clock.advance(1000);
  }
  expect(returns.length).toBeGreaterThan(18);
  expect(returns.length).toBeLessThan(26);
});

test('connections are renewed once when requests get no reply although a socket has opened', () => {
  const { clock, reachability, renewals, call, callInVain } = setUp();
  const open = () => {
    clock.advance(1000);
    reachability.tellOfAnswer();
  };
  open();
  call(200);
  callInVain(); // the gateway may be out of reach
  expect(renewals).toHaveLength(0);
  open();
  callInVain(8);
  clock.advance(10_000);
  expect(renewals).toHaveLength(1);

  open();
  clock.advance(1000);
  call(200);
  open();
  // This request began 30 s ago, but another was answered 1 s ago, so the missing reply must not
  // cause a second renewal.
  call(null, new NoReplyError(), 30_000); // others were answered meanwhile
  clock.advance(10_000);
  expect(renewals).toHaveLength(1);
});

// 120 rounds of 30 s, each with an opened socket and a request in vain, may lead to 11 to 19
// renewals.
test('connections are renewed ever less often while that does not help', () => {
  const { reachability, renewals, callInVain } = setUp();
  for (let minute = 0; minute < 60; minute += 0.5) {
    reachability.tellOfAnswer();
    callInVain();
  }
  expect(renewals.length).toBeGreaterThan(10);
  expect(renewals.length).toBeLessThan(20);
});
