/*
 * Checks how a query becomes a pattern, and how a search falls back to a recursive list. The
 * second test runs the provider against a replaced transport, which answers lists and throws on
 * `fs.search`.
 */
import { HttpError } from '@vorn/gateway-api/http-error';
import { installDeviceOpsPlatform } from '@vorn/toolbox-protocol/device-ops-platform';
import { expect, test, vi } from 'vitest';
import { fileRef } from '../resource-ref';
import { deviceProvider } from './device-provider';
import { searchPattern } from './device-search';

// Characters that the pattern syntax uses are put in brackets to stand for themselves. "ß" stays
// single because its capital form, "SS", has two letters.
test.each([
  ['ab', '*[aA][bB]*'],
  ['a*b?', '*[aA][*][bB][?]*'],
  ['x1.md', '*[xX]1.[mM][dD]*'],
  ['ß[', '*ß[[]*'],
])('%s is looked for in small letters and capitals', (query, pattern) => {
  expect(searchPattern(query)).toBe(pattern);
});

const entry = (path: string) => ({ path, file_type: 'file', is_symlink: false, size_bytes: 1, mtime_ns: 1 });

test.each([
  ['NOT_FOUND', 404, { kind: 'results', hits: [{ path: 'a/x', kind: 'file' }], truncated: true }],
  ['OPERATION_UNSUPPORTED', 400, { kind: 'results', hits: [{ path: 'a/x', kind: 'file' }], truncated: true }],
  ['DEVICE_OFFLINE', 409, { kind: 'failure', reason: 'offline' }],
])('where the search ends in %s, only a device that knows none is asked for a list', async (code, status, outcome) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const json = vi.fn(async (_method: string, path: string, { input }: { input: { recursive: boolean } }) => {
    if (path.endsWith('fs.search')) throw new HttpError(status, { code, message: '', retryable: false }, null);
    // The probe's "r/a" gives the prefix "r/". So "r/a/x" becomes "a/x", "other/x" is dropped for
    // lacking the prefix, and the two paths with `.git` are dropped as well.
    const entries = input.recursive ? ['r/a/x', 'r/.git/x', 'r/a/.git', 'other/x'] : ['r/a'];
    return { variant: 'entries', entries: entries.map(entry), next_cursor: 'r/a/x' };
  });
  installDeviceOpsPlatform({ json, rest: {} } as never);
  expect(await deviceProvider.search?.(fileRef('d', '/r'), 'x', { limit: 3 })).toEqual(outcome);
  // The three calls are probe, search and list. An offline device ends it after the second.
  expect(json).toHaveBeenCalledTimes(outcome.kind === 'results' ? 3 : 2);
});
