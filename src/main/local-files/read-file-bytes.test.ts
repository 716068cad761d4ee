import { mkdirSync, mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { readFileBytes } from './read-file-bytes';

const MIB = 1024 * 1024;
const home = mkdtempSync(join(tmpdir(), 'read-file-'));

function create(name: string, content: string, size?: number) {
  writeFileSync(join(home, name), content, 'latin1');
  if (size !== undefined) truncateSync(join(home, name), size); // a sparse file, which takes no space on the disk
}

beforeAll(() => {
  vi.stubEnv('HOME', home);
  mkdirSync(join(home, 'folder'));
  create('50% #1\n.txt', 'BMW, a text');
  writeFileSync(Buffer.from(join(home, 'half \xc3'), 'latin1'), 'an odd name');
  create('empty', '');
  create('drawing', '<?xml version="1.0"?>\n<svg>');
  create('photo.heic', '\0\0\0\x18ftypheic');
  create('picture', 'BM\x3a\0\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0');
  create('report', '%PDF-1.7', 50 * MIB);
  create('large report', '%PDF-1.7', 50 * MIB + 1);
  create('film', 'x', 100 * MIB);
  create('large film', 'x', 100 * MIB + 1);
});
afterAll(() => {
  vi.unstubAllEnvs();
  rmSync(home, { recursive: true });
});

test.each([
  ['~/50% #1\n.txt', 11, null],
  ['~/half \udcc3', 11, null],
  ['~/empty', 0, null],
  ['~/drawing', 27, 'image/svg+xml'],
  ['~/photo.heic', 12, null],
  ['~/picture', 18, 'image/bmp'],
  ['~/report', 50 * MIB, 'application/pdf'],
  ['~/film', 100 * MIB, null],
])('reads %j', async (path, size, mimeType) => {
  const result = await readFileBytes(path);
  expect(result).toMatchObject({ ok: true, mimeType });
  expect(result.ok && result.bytes.length).toBe(size);
});

test.each([
  ['~/large report', 'too-large'],
  ['~/large film', 'too-large'],
  ['~', 'not-a-file'],
  ['/dev/zero', 'not-a-file'],
  ['~/missing', 'not-found'],
  ['~/empty/below', 'not-found'],
  ['~/a\0b', 'error'],
])('does not read %j: %s', async (path, reason) => {
  expect(await readFileBytes(path)).toEqual({ ok: false, reason });
});

test.runIf(process.platform === 'linux')('reads a file without a size up to its end, if it has one', async () => {
  expect(await readFileBytes('/proc/sys/kernel/ostype')).toMatchObject({ ok: true, bytes: Buffer.from('Linux\n') });
  expect(await readFileBytes('/proc/self/pagemap')).toMatchObject({ ok: false });
});
