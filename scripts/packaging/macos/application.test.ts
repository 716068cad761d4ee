import { expect, test } from 'vitest';
import { identityOf } from '../../../src/main/identity.mjs';
import { runOrThrow } from '../run-or-throw.mjs';
import { information, starter } from './application.mjs';

test('macOS learns which links the application takes, and what it records', () => {
  const list = JSON.parse(JSON.stringify(information(identityOf(false, 'darwin'), '1.2.3')));
  expect(list).toMatchObject({
    CFBundleIdentifier: 'app.vorn.desktop.dev',
    CFBundleShortVersionString: '1.2.3',
    CFBundleURLTypes: [{ CFBundleURLName: 'Vorn Dev', CFBundleURLSchemes: ['vorn-dev'] }],
    NSMicrophoneUsageDescription: 'Vorn uses the microphone to dictate into the composer.',
  });
  expect(starter(identityOf(false, 'darwin'))).toContain('"Contents/Resources/app/Vorn Dev"');
});

test('a tool that fails is told with its own words', () => {
  expect(runOrThrow('cat', [], 'text')).toBe('text');
  expect(() => runOrThrow('/no-such-tool', [])).toThrow(/^spawn \/no-such-tool: .*ENOENT/);
  expect(() => runOrThrow('sh', ['-c', 'echo " why " >&2; exit 3'])).toThrow(/^sh failed \(exit 3\):\nwhy$/);
});
