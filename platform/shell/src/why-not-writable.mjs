import { accessSync, constants, existsSync, statfsSync, statSync } from 'node:fs';
import { dirname } from 'node:path';

/**
 * What keeps this account from writing so much to a file or folder, which need not exist yet, and what to do about it;
 * null when nothing does.
 *
 * @param {string} path
 * @param {number} megabytes
 * @param {string} [whole] the folder of Vorn's that it is a part of
 * @returns {string | null}
 */
export function whyNotWritable(path, megabytes, whole = path) {
  let place = path;
  while (!existsSync(place) && place !== dirname(place)) place = dirname(place); // on Windows, a drive can be missing
  try {
    accessSync(place, constants.W_OK);
  } catch (error) {
    if (error.code === 'EROFS') return `The disk of ${place} is read-only: start Vorn on another one.`;
    // Only what is Vorn's own: a folder above it may be the whole system's.
    const isLeftByRoot = place === path && statSync(place).uid === 0;
    if (isLeftByRoot) return `${place} belongs to root. This makes it yours: sudo chown -R $USER "${whole}"`;
    return `You may not write to ${place}: start Vorn in a folder of your own.`;
  }
  const { blocks, bavail, bsize } = statfsSync(place);
  const isFull = blocks > 0 && bavail * bsize < megabytes * 2 ** 20; // some network disks don't tell their size
  return isFull ? `The disk is full: make room for ${megabytes} MB in ${place}.` : null;
}
