import { accessSync, constants, existsSync, statfsSync, statSync } from 'node:fs';
import { dirname } from 'node:path';

/**
 * Returns the reason why this account can't write that much to a file or folder, with advice for the user; null if it
 * can. The path needn't exist yet.
 *
 * @param {string} path
 * @param {number} megabytes
 * @param {object} [more]
 * @param {string} [more.whole] the folder of Vorn that contains the path
 * @param {string} [more.wayOut] what to do if the account can never write there
 * @returns {string | null}
 */
export function whyNotWritable(path, megabytes, more = {}) {
  const { whole = path, wayOut = 'start Vorn in a folder of your own' } = more;
  let place = path;
  while (!existsSync(place) && place !== dirname(place)) place = dirname(place); // on Windows, a drive can be missing
  try {
    accessSync(place, constants.W_OK);
  } catch (error) {
    if (error.code === 'EROFS') return `The disk of ${place} is read-only: ${wayOut}.`;
    // Only suggested for Vorn's own folder. A folder above it may belong to the whole system.
    const isLeftByRoot = place === path && statSync(place).uid === 0;
    if (isLeftByRoot) return `${place} belongs to root. This makes it yours: sudo chown -R $USER "${whole}"`;
    return `You may not write to ${place}: ${wayOut}.`;
  }
  const { blocks, bavail, bsize } = statfsSync(place);
  const isFull = blocks > 0 && bavail * bsize < megabytes * 2 ** 20; // some network disks report a size of 0
  return isFull ? `The disk is full: make room for ${megabytes} MB in ${place}.` : null;
}
