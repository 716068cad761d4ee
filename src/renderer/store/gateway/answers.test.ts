/*
 * Feeds results of requests to the object under test on a clock moved by hand, and records in
 * `returns` when it tells of a return, meaning an answer that follows an outage. The clock is
 * moved before the returns are counted, so that delayed ones have come, too.
 */
import { abortError } from '@vorn/gateway-api/abort';
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, test } from 'vitest';
import { createAnswers } from './answers';

function setUp() {
  const clock = createDrivenClock();
  const answers = createAnswers(clock);
  const returns: number[] = [];
  answers.onReturn(() => returns.push(clock.now()));
  const call = (status: number | null, error?: unknown) => answers.noteCall({ status, error });
  return { clock, answers, returns, call };
}

// The last column is the number of returns expected. The second answer in a row must add none, as
// the outage is over by then.
test.each([
  ['no reply', null, new TypeError('Failed to fetch'), 1],
  ['a proxy without its gateway', 502, undefined, 1],
  ['a request that its caller gave up', null, abortError(), 0],
  ['a refusal', 403, undefined, 0],
])('%s, then an answer', (_name, status, error, expected) => {
  const { clock, returns, call } = setUp();
  call(status, error);
  clock.advance(10_000);
  expect(returns).toHaveLength(0);
  call(200);
  call(200);
  clock.advance(10_000);
  expect(returns).toHaveLength(expected);
});

test('a socket that opens ends an outage, too', () => {
  const { clock, answers, returns } = setUp();
  answers.noteOutage();
  answers.tellOfAnswer();
  clock.advance(1000);
  expect(returns).toHaveLength(1);
});

// 600 failures and 600 answers, one pair a second, may cause 19 to 25 returns, about one in 30
// seconds.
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
