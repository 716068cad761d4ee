import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { transcodeHeic } from './heic';

const dir = mkdtempSync(join(tmpdir(), 'heic-'));
const temporary = join(dir, 'tmp');

beforeEach(() => {
  mkdirSync(temporary, { recursive: true });
  vi.stubEnv('PATH', `${dir}:${process.env.PATH}`);
  vi.stubEnv('TMPDIR', temporary);
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(dir, { recursive: true });
});

/** Installs a stand-in for `sips`, the image tool of macOS. */
function installSips(script: string) {
  writeFileSync(join(dir, 'sips'), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
}

test('converts a photo and leaves no files behind', async () => {
  installSips(`echo "$1 $2 $3 $4 $5 $6 $7 $8" > ${dir}/arguments; tr a-z A-Z < "$9" > "\${11}"`);
  const result = await transcodeHeic(Buffer.from('photo'), 'darwin');
  expect(result).toEqual({ ok: true, bytes: Buffer.from('PHOTO'), mimeType: 'image/jpeg' });
  expect(readFileSync(join(dir, 'arguments'), 'utf8')).toBe('-s format jpeg -s formatOptions 85 -Z 2048\n');
  expect(readdirSync(temporary)).toEqual([]);
});

test.each([
  ['exit 1', 'Command failed: sips'],
  ['exit 0', 'ENOENT'],
])('says so when the tool makes no picture (%s)', async (script, message) => {
  installSips(script);
  const reason = expect.stringContaining(message);
  expect(await transcodeHeic(Buffer.from('photo'), 'darwin')).toEqual({ ok: false, reason });
  expect(readdirSync(temporary)).toEqual([]);
});
