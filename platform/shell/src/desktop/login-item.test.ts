import { appendFileSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createLoginItem, renewAutostartEntry } from './login-item';

function useHome() {
  const home = mkdtempSync(join(tmpdir(), 'vorn-login-'));
  vi.stubEnv('HOME', home);
  vi.stubEnv('XDG_CONFIG_HOME', '');
  onTestFinished(() => {
    vi.unstubAllEnvs();
    rmSync(home, { recursive: true });
  });
  return home;
}

test.each([
  ['linux', '.config/autostart/vorn.desktop', 'Exec=/usr/bin/node "/opt/a & b/main.js"\n'],
  [
    'darwin',
    'Library/LaunchAgents/vorn.plist',
    '<string>/usr/bin/node</string><string>/opt/a &amp; b/main.js</string>',
  ],
] as const)('on %s a file opens the application at login', async (platform, file, command) => {
  const home = useHome();
  const item = createLoginItem(
    { name: 'Vorn', id: 'vorn', command: () => ['/usr/bin/node', '/opt/a & b/main.js'] },
    platform,
  );

  expect(await item.opensAtLogin()).toBe(false);
  await item.setOpenAtLogin(true);
  expect(await item.opensAtLogin()).toBe(true);
  expect(readFileSync(join(home, file), 'utf8')).toContain(command);

  await item.setOpenAtLogin(false);
  await item.setOpenAtLogin(false);
  expect(await item.opensAtLogin()).toBe(false);
  expect(readdirSync(join(home, file, '..'))).toEqual([]);
});

test('on Linux the entry follows a program that was moved, and stays as people have changed it', async () => {
  const path = join(useHome(), '.config/autostart/vorn.desktop');
  const application = (program: string) => ({ name: 'Vorn', id: 'vorn', command: () => [program] });
  renewAutostartEntry(application('/opt/Vorn 1.AppImage'));
  await createLoginItem(application('/opt/Vorn 1.AppImage'), 'linux').setOpenAtLogin(true);
  appendFileSync(path, 'Hidden=true\n');
  for (const program of ['/opt/vorn', '/opt/Vorn $2.AppImage']) renewAutostartEntry(application(program));
  expect(readFileSync(path, 'utf8')).toMatch(/^Exec="\/opt\/Vorn \\\\\$2.AppImage"\nHidden=true\n/m);

  writeFileSync(path, 'Exec=/opt/vorn --profile /work\n');
  renewAutostartEntry(application('/opt/other'));
  expect(readFileSync(path, 'utf8')).toBe('Exec=/opt/vorn --profile /work\n');
});
