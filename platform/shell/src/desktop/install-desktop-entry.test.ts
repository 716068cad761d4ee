import { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { desktopEntry, escapeExecPath } from './desktop-entry.mjs';
import { registerLinuxDesktopFile, registerLinuxDevDesktopFile, removeLinuxDesktopFile } from './install-desktop-entry';

const identity = { appName: 'Vorn', executableName: 'vorn', protocolScheme: 'vorn' };
let home: string;
let resourcesDir: string;
let toolCalls: string;

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'vorn-launcher-'));
  resourcesDir = join(home, 'resources');
  mkdirSync(resourcesDir);
  writeFileSync(join(resourcesDir, 'icon.png'), 'picture');
  toolCalls = join(home, 'tool-calls');
  for (const tool of ['update-desktop-database', 'xdg-mime']) {
    writeFileSync(join(home, tool), `#!/bin/sh\necho "${tool} $*" >> '${toolCalls}'\n`);
    chmodSync(join(home, tool), 0o755);
  }
  vi.stubEnv('PATH', home); // the real tools would change this machine's settings
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(home, { recursive: true, force: true });
});

const icon = () => join(home, '.local/share/icons/vorn.png');
const applications = () => join(home, '.local/share/applications');
const entry = () => readFileSync(join(applications(), 'vorn.desktop'), 'utf8');
const calls = () => (existsSync(toolCalls) ? readFileSync(toolCalls, 'utf8').trim().split('\n').sort() : []);
const registration = () => [
  `update-desktop-database ${applications()}`,
  'xdg-mime default vorn.desktop x-scheme-handler/vorn',
];

test('an installed application gets an entry with its icon, anew for each version', async () => {
  const log = vi.fn();
  const register = (clientVersion: string) =>
    registerLinuxDesktopFile({ identity, program: '/opt/Vorn 1.AppImage', resourcesDir, clientVersion, log, home });

  register('1.0.0+abc');
  expect(entry().split('\n')).toEqual([
    '[Desktop Entry]',
    'Type=Application',
    'Name=Vorn',
    'GenericName=AI Agent',
    'TryExec=/opt/Vorn 1.AppImage',
    'Exec="/opt/Vorn 1.AppImage" %u',
    'Terminal=false',
    'Categories=Development;',
    'MimeType=x-scheme-handler/vorn;',
    'StartupWMClass=vorn',
    `Icon=${icon()}`,
    'X-Vorn-Version=1.0.0+abc',
    '',
  ]);
  expect(readFileSync(icon(), 'utf8')).toBe('picture');
  await vi.waitFor(() => expect(calls()).toEqual(registration()));

  register('1.0.0+abc');
  expect(log).toHaveBeenCalledOnce();
  register('1.1.0+def');
  expect(log).toHaveBeenCalledTimes(2);
  await vi.waitFor(() => expect(calls()).toHaveLength(4)); // they write into the folder that is removed next
});

test('a checkout opens the links of the scheme, whatever was installed before', async () => {
  const command = ['/usr/bin/node', '/src/vorn/main.js'];
  const launcher = { identity, resourcesDir, sourceRoot: '/src/vorn', command, home };
  registerLinuxDevDesktopFile({ ...launcher, log: vi.fn() });
  expect(entry().split('\n')).toEqual([
    '[Desktop Entry]',
    'Type=Application',
    'Name=Vorn',
    'Path=/src/vorn',
    'Exec=/usr/bin/node /src/vorn/main.js %u',
    'MimeType=x-scheme-handler/vorn;',
    'NoDisplay=true',
    `Icon=${icon()}`,
    '',
  ]);
  expect(readFileSync(join(applications(), 'mimeinfo.cache'), 'utf8')).toContain('x-scheme-handler/vorn=vorn.desktop;');
  await vi.waitFor(() => expect(calls()).toEqual(registration()));
  registerLinuxDevDesktopFile({ ...launcher, log: vi.fn() });
  await vi.waitFor(() => expect(calls()).toHaveLength(4));
});

test('the entry of a package takes over from our own, but not from one that the user has written', async () => {
  const launcher = { identity, resourcesDir, log: vi.fn(), home };
  const path = join(applications(), 'vorn.desktop');
  registerLinuxDesktopFile({ ...launcher, program: '/gone/Vorn.AppImage', clientVersion: '1.0.0' });
  removeLinuxDesktopFile(launcher);
  expect(existsSync(path)).toBe(false);
  await vi.waitFor(() => expect(calls()).toHaveLength(4));
  expect(calls()).toContain('xdg-mime default vorn-package.desktop x-scheme-handler/vorn');
  removeLinuxDesktopFile(launcher);

  writeFileSync(path, '[Desktop Entry]\nExec=env VORN_PASSWORD_STORE=basic vorn %u\nIcon=vorn\n');
  removeLinuxDesktopFile(launcher);
  expect(existsSync(path)).toBe(true);
});

test('a home that takes no files is said and does not stop the start', () => {
  writeFileSync(join(home, '.local'), 'a file in the way');
  const log = vi.fn();
  registerLinuxDevDesktopFile({ identity, resourcesDir, sourceRoot: '/src', command: ['/src/start'], log, home });
  expect(log).toHaveBeenLastCalledWith(expect.stringContaining('failed to write desktop file'));
});

test.each([
  ['/opt/Vorn-1.0_x.AppImage', '/opt/Vorn-1.0_x.AppImage'],
  ['/opt/a b', '"/opt/a b"'],
  ['/opt/$a`"\\', '"/opt/\\$a\\`\\"\\\\"'],
  ['/opt/100%u', '"/opt/100%%u"'],
])('%s stands in an entry as %s', (path, escaped) => {
  expect(escapeExecPath(path)).toBe(escaped);
});

test('an entry holds any path on one line', () => {
  expect(desktopEntry({ Exec: escapeExecPath('/a "b"\nc') })).toBe('[Desktop Entry]\nExec="/a \\\\"b\\\\"\\nc"\n');
});
