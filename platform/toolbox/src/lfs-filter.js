// @ts-check
// A filter that git starts in place of Git LFS, to compare files with the pointers that Git LFS has stored for them. Git
// LFS itself would copy each of these files, and run what a repository names as its extensions. The protocol is git's:
// https://git-scm.com/docs/gitattributes#_long_running_filter_process
import { createHash } from 'node:crypto';
import { readSync, writeSync } from 'node:fs';

/** Matches a file that is a pointer itself, as where large files were not fetched. */
const POINTER =
  /^\s*version (https:\/\/(git-lfs|hawser)\.github\.com\/spec\/v1|http:\/\/git-media\.io\/v\/2)[\r\n]+(ext-\d-\w+ sha256:[0-9a-f]{64}[\r\n]+)*oid sha256:[0-9a-f]{64}[\r\n]+size \d+\s*$/;
const LONGEST_POINTER = 1023;

const buffer = Buffer.alloc(0xffff);

/** @param {number} length */
function read(length) {
  for (let at = 0; at < length; ) {
    const count = readSync(0, buffer, at, length - at, null);
    if (count === 0) process.exit(); // git has ended
    at += count;
  }
  return buffer.subarray(0, length);
}

/** Reads packets up to an empty one. Each takes the place of the one before. */
function* readPackets() {
  for (;;) {
    const length = Number.parseInt(read(4).toString(), 16);
    if (length === 0) return;
    yield read(length - 4);
  }
}

function skipPackets() {
  for (const _ of readPackets());
}

/** Writes packets and an empty one. @param {string[]} packets */
function write(...packets) {
  const sized = packets.filter(Boolean).map((packet) => (packet.length + 4).toString(16).padStart(4, '0') + packet);
  writeSync(1, `${sized.join('')}0000`, null, 'latin1');
}

/** Reads the content of a file. Returns what Git LFS would have git store for it. */
function readPointer() {
  const hash = createHash('sha256');
  let size = 0;
  let start = '';
  for (const packet of readPackets()) {
    hash.update(packet);
    size += packet.length;
    if (size <= LONGEST_POINTER) start += packet.toString('latin1');
  }
  if (size === 0 || (size <= LONGEST_POINTER && POINTER.test(start))) return start;
  return `version https://git-lfs.github.com/spec/v1\noid sha256:${hash.digest('hex')}\nsize ${size}\n`;
}

skipPackets();
write('git-filter-server\n', 'version=2\n');
skipPackets();
write('capability=clean\n');
for (;;) {
  skipPackets(); // the name of the file
  const pointer = readPointer();
  write('status=success\n');
  write(pointer);
  write(); // the status has not changed
}
