/*
 * Pins the defaults that parsing fills into a sparse session, what makes it fail, and which reply
 * statuses condemn a token.
 */
import { expect, test } from 'vitest';
import { classifyProbeStatus, SessionSchema } from './session';

test('a session needs a user and a client, and little of either', () => {
  expect(SessionSchema.parse({ user: { email: 'a@b.c', is_internal: null }, client: {}, flags: null })).toEqual({
    user: {
      id: null,
      name: 'a@b.c',
      email: 'a@b.c',
      avatarUrl: null,
      plan: null,
      isInternal: false,
      hasBillingAccount: false,
    },
    client: { minVersion: null },
    flags: {},
    flagLabels: {},
  });
  // An empty name survives, since `??` falls back to the email only for null or undefined.
  const full = { user: { name: '', email: 'a@b.c' }, client: { min_version: '1.2.3' }, flags: { beta: true } };
  expect(SessionSchema.parse(full)).toMatchObject({
    user: { name: '' },
    client: { minVersion: '1.2.3' },
    flags: { beta: true },
  });
  // The missing `client` is what fails here: every member of `user` may be absent.
  expect(SessionSchema.safeParse({ user: {} }).success).toBe(false);
});

test.each([
  [200, 'valid'],
  [401, 'invalid'],
  [403, 'invalid'],
  [404, 'unreachable'],
  [500, 'unreachable'],
])('a token answered with %i is %s', (status, verdict) => {
  expect(classifyProbeStatus(status)).toBe(verdict);
});
