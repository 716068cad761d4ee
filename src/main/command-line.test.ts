import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { parseCommandLine } from './command-line';

test('a launch by a link in a profile of its own', () => {
  const args = ['--profile', 'data', '--gateway-port', '18080', 'vorn-dev://callback?code=1'];
  expect(parseCommandLine(args, false)).toEqual({
    headless: false,
    profileDir: resolve('data'),
    gatewayPort: 18080,
    ownGateway: true,
    testPort: false,
    walkSignIn: false,
    link: 'vorn-dev://callback?code=1',
  });
});

test.each([
  [['--gateway-port', '0'], false],
  [['--gateway-port', '80a'], false],
  [['--profil', 'data'], false],
  [['--walk-sign-in'], true],
  [['--gateway-port', '8080'], true],
])('%j is refused (release build: %s)', (args, releaseBuild) => {
  expect(() => parseCommandLine(args, releaseBuild)).toThrow();
});
