import { execFileSync } from 'node:child_process';
import {
  chmodSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { unzipSync } from 'fflate';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { identityOf } from '../../src/main/identity.mjs';
import { makeAppImage } from './app-image.mjs';
import { makeDebianPackage } from './debian-package.mjs';
import { addLibatomic } from './installers.mjs';
import { zipFolder } from './zip.mjs';

const dist = mkdtempSync(join(tmpdir(), 'installers-'));
const dir = join(dist, 'vorn-dev');
const versionDir = join(dir, 'versions/1.2.3');
const packaged = { dir, versionDir, identity: identityOf(false, 'linux'), version: '1.2.3' };

beforeAll(() => {
  mkdirSync(join(versionDir, 'out/main'), { recursive: true });
  writeFileSync(join(dir, 'vorn-dev'), '#!/bin/sh\necho "$VORN_IMAGE_VERSION in $PWD with $*"\n');
  chmodSync(join(dir, 'vorn-dev'), 0o755);
  writeFileSync(join(versionDir, 'licences.txt'), 'licences', { mode: 0o600 });
  writeFileSync(join(versionDir, 'out/main/index.js'), 'code');
});
afterAll(() => rmSync(dist, { recursive: true }));

test('the archive holds one folder, whose programs can be run', async () => {
  const path = join(dist, 'application.zip');
  await zipFolder(dir, path, new Date('2000-01-01'));
  const archive = readFileSync(path);
  expect(Object.keys(unzipSync(archive)).sort()).toEqual([
    'vorn-dev/versions/1.2.3/licences.txt',
    'vorn-dev/versions/1.2.3/out/main/index.js',
    'vorn-dev/vorn-dev',
  ]);
  const entries = archive.subarray(archive.indexOf('PK\x01\x02')); // the directory; its last entry is the launcher
  const mode = entries.readUInt16LE(entries.lastIndexOf('PK\x01\x02') + 40);
  expect(mode.toString(8)).toBe('100755');
});

test.runIf(existsSync('/usr/bin/dpkg-deb'))('the Debian package has one command, which everybody may run', () => {
  const path = makeDebianPackage(packaged);
  const list = execFileSync('dpkg-deb', ['--contents', path], { encoding: 'utf8' });
  expect(list).toMatch(/^lrwxrwxrwx root\/root .* \.\/usr\/bin\/vorn-dev -> \.\.\/lib\/vorn-dev\/vorn-dev$/m);
  expect(list).toMatch(/^-rwxr-xr-x root\/root .* \.\/usr\/lib\/vorn-dev\/vorn-dev$/m);
  expect(list).not.toMatch(/^.{4}---/m);
  expect(list).toMatch(/ \.\/usr\/share\/doc\/vorn-dev\/copyright$/m);
  const entry = execFileSync('sh', ['-c', 'dpkg-deb --fsys-tarfile "$0" | tar -xO ./usr/share/applications', path]);
  expect(String(entry)).toContain('MimeType=x-scheme-handler/vorn-dev;');
});

test.runIf(existsSync('/usr/include/squashfuse'))('an AppImage is the same, whoever makes it', () => {
  vi.stubEnv('SOURCE_DATE_EPOCH', '0');
  const [open, strict] = [0o022, 0o077].map((mask) => {
    const umask = process.umask(mask);
    const image = readFileSync(makeAppImage(packaged));
    process.umask(umask);
    return image;
  });
  vi.unstubAllEnvs();
  expect(strict?.equals(open as Buffer)).toBe(true);
});

test.runIf(existsSync('/usr/include/squashfuse'))('an AppImage unpacks itself, and mends what was deleted', () => {
  const image = makeAppImage(packaged);
  expect(readFileSync(image).subarray(8, 11)).toEqual(Buffer.from('AI\x02'));
  const home = join(dist, 'home');
  mkdirSync(home);
  const options = { cwd: home, env: { HOME: home }, stdio: 'pipe' } as const;
  const start = () => String(execFileSync(image, ['a b', 'c'], options));
  const cache = join(home, '.cache/vorn-dev');
  for (const damage of ['', 'versions/1.2.3/out', 'vorn-dev', 'versions']) {
    rmSync(join(cache, damage), { recursive: true, force: true });
    expect(start()).toBe(`1.2.3 in ${home} with a b c\n`);
    expect(readFileSync(join(cache, 'versions/1.2.3/out/main/index.js'), 'utf8')).toBe('code');
  }
  const foreign = join(dist, 'program of another account');
  writeFileSync(foreign, '');
  for (const mode of [0o777, 0o700]) {
    writeFileSync(join(cache, 'versions/1.2.3/out/main/index.js'), mode === 0o777 ? 'evil' : 'code');
    symlinkSync(foreign, join(cache, 'vorn-dev.next'));
    chmodSync(cache, mode); // an earlier version may have closed a folder in which anybody could put files
    expect(start()).toBe(`1.2.3 in ${home} with a b c\n`);
    expect(readFileSync(join(cache, 'versions/1.2.3/out/main/index.js'), 'utf8')).toBe('code');
    expect(readFileSync(foreign, 'utf8')).toBe('');
  }
  expect(statSync(cache).mode & 0o777).toBe(0o700);
  expect(() => execFileSync(image, { ...options, env: {} })).toThrow(/Neither HOME nor XDG_CACHE_HOME/);
});

test.runIf(existsSync('/usr/bin/patchelf'))('Node.js brings libatomic along, which not every desktop has', () => {
  const node = join(versionDir, 'node');
  copyFileSync(process.execPath, node);
  addLibatomic(versionDir);
  const libraries = String(execFileSync('ldd', [node])).replaceAll(versionDir, 'its own folder');
  expect(libraries).not.toMatch(/libatomic.* => \//);
});
