import { expect, test } from 'vitest';
import { messageOf } from './message-of';

test('a request that failed at each address of its host says why', () => {
  const attempts = [new Error('connect ECONNREFUSED 10.0.0.1:443'), new Error('connect ENETUNREACH fd00::1:443')];
  const error = new TypeError('fetch failed', { cause: new AggregateError(attempts) });
  expect(messageOf(error)).toBe('fetch failed: connect ECONNREFUSED 10.0.0.1:443');
});
