import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Preferences } from './preferences';

let configDir: string;
let file: string;
beforeEach(() => {
  configDir = join(mkdtempSync(join(tmpdir(), 'preferences-')), 'config');
  file = join(configDir, 'preferences.json');
});
afterEach(() => rmSync(join(configDir, '..'), { recursive: true }));

test.each([
  ['{"keepRunningInBackground":true}', 'linux', true],
  ['{"keepRunningInBackground":true}', 'darwin', false],
  ['{"keepRunningInBackground":"true"}', 'linux', false],
  ['[true]', 'linux', false],
  ['null', 'linux', false],
  ['{"keepRunning', 'linux', false],
] as const)('%s on %s reads as %s', (content, platform, expected) => {
  mkdirSync(configDir);
  writeFileSync(file, content);
  expect(new Preferences(configDir, platform).keepRunningInBackground).toBe(expected);
});

test('a change survives a restart, keeps foreign keys and closes the folder to others', () => {
  mkdirSync(configDir, { mode: 0o755 });
  writeFileSync(file, '{"ofANewerVersion":[1]}');
  new Preferences(configDir, 'linux').setKeepRunningInBackground(true);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ ofANewerVersion: [1], keepRunningInBackground: true });
  expect(new Preferences(configDir, 'linux').keepRunningInBackground).toBe(true);
  expect(statSync(configDir).mode & 0o777).toBe(0o700);
});

test('a setting that cannot be written is refused', () => {
  writeFileSync(configDir, 'a file where the folder should be');
  const preferences = new Preferences(configDir, 'linux');
  expect(() => preferences.setKeepRunningInBackground(true)).toThrow();
  expect(preferences.keepRunningInBackground).toBe(false);
});
