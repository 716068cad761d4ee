import { expect, test, vi } from 'vitest';
import manifest from '../package.json';
import { buildValues } from './build-values.mjs';

test.each([
  ['a commit that is named', { VORN_BUILD_SHA: '0a1b2c3' }, /^0a1b2c3$/],
  ['the commit of the checkout', { VORN_BUILD_SHA: '' }, /^[0-9a-f]{7,}$/],
  ['that of a foreign checkout', { VORN_BUILD_SHA: '', GIT_TEST_ASSUME_DIFFERENT_OWNER: '1' }, /^[0-9a-f]{7,}$/],
  ['no history', { VORN_BUILD_SHA: '', GIT_DIR: '/nowhere' }, /^unknown$/],
])('the client version ends with %s', (_, environment, commit) => {
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
  const [version, end] = JSON.parse(buildValues().__VORN_CLIENT_VERSION__).split('+');
  expect(version).toBe(manifest.version);
  expect(end).toMatch(commit);
});

test.each([
  ['1', 'true', 'vorn'],
  ['true', 'false', 'vorn-dev'],
  ['01', 'false', 'vorn-dev'],
  [undefined, 'false', 'vorn-dev'],
])('VORN_RELEASE_BUILD=%s', (setting, isRelease, scheme) => {
  vi.stubEnv('VORN_RELEASE_BUILD', setting);
  expect(buildValues()).toMatchObject({ __VORN_RELEASE_BUILD__: isRelease, __LINK_SCHEME__: `"${scheme}"` });
});
