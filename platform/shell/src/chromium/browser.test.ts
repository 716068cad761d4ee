import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { findBrowser } from '../find-browser.mjs';
import { startBrowser } from './browser';

test('quitting does not wait for a program that the browser has opened', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-browser-'));
  const program = join(folder, 'browser');
  writeFileSync(program, `#!/bin/sh\nsleep 15 3>&- 4>&- &\nexec '${findBrowser()}' "$@"\n`, { mode: 0o755 });
  vi.stubEnv('VORN_CHROMIUM', program);
  onTestFinished(() => {
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true });
  });
  const profileDir = join(folder, 'profile');
  const browser = await startBrowser({ profileDir, headless: true, applicationId: 'vorn', testPort: false });
  const asked = Date.now();
  await browser.quit();
  expect(Date.now() - asked).toBeLessThan(10_000);
});
