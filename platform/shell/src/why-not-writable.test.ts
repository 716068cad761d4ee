import * as fs from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { whyNotWritable } from './why-not-writable.mjs';

vi.mock('node:fs', async (original) => ({
  ...(await original<typeof fs>()),
  accessSync: vi.fn(),
  statSync: vi.fn(),
  statfsSync: vi.fn(),
}));

interface Place {
  code?: string;
  owner?: number;
  free?: number;
  size?: number;
}

const there = tmpdir();
const missing = join(there, 'not', 'there');

test.each<[string, string, Place, string | null]>([
  ['a writable folder', there, {}, null],
  ['a read-only disk', there, { code: 'EROFS' }, `The disk of ${there} is read-only: move on.`],
  ['what root has left', there, { code: 'EACCES', owner: 0 }, `sudo chown -R $USER "${there}"`],
  ['a folder of another person', there, { code: 'EACCES', owner: 1001 }, `You may not write to ${there}: move on.`],
  // changing the owner of a folder further up could damage the system
  ['a missing folder below one of root', missing, { code: 'EACCES', owner: 0 }, `You may not write to ${there}`],
  ['a full disk', missing, { free: 49 }, `The disk is full: make room for 50 MB in ${there}`],
  ['a disk that does not tell its size', there, { free: 0, size: 0 }, null],
])('%s', (_, path, { code = '', owner = 1000, free = 50, size = 1000 }, sentence) => {
  vi.mocked(fs.accessSync).mockImplementation(() => {
    if (code) throw Object.assign(new Error(code), { code });
  });
  vi.mocked(fs.statSync).mockReturnValue({ uid: owner } as fs.Stats);
  vi.mocked(fs.statfsSync).mockReturnValue({ blocks: size, bavail: free, bsize: 2 ** 20 } as fs.StatsFs);
  const said = whyNotWritable(path, 50, { wayOut: 'move on' });
  if (sentence === null) expect(said).toBeNull();
  else expect(said).toContain(sentence);
});
