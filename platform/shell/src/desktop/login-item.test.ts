import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createLoginItem } from './login-item';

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
