import { dirname, join } from 'node:path';
import { makeAppImage } from './app-image.mjs';
import { makeDebianPackage } from './debian-package.mjs';
import { makeMacInstallers } from './macos/installers.mjs';
import { zipFolder } from './zip.mjs';

/** The date of all packaged files, so that equal sources give equal installers. Tools read it from the environment. */
const DATE = new Date('2000-01-01T00:00:00Z');

/**
 * Makes the installers for this machine, beside the packaged application.
 *
 * @param {import('./application-folder.mjs').PackagedApplication} packaged
 * @returns {Promise<string[]>} the paths of all installers
 */
export async function makeInstallers(packaged) {
  if (process.platform === 'darwin') return makeMacInstallers(packaged);
  process.env.SOURCE_DATE_EPOCH = String(DATE.getTime() / 1000);
  const { dir, identity, version } = packaged;
  const archive = join(dirname(dir), `${identity.executableName}-${version}-linux-x64.zip`);
  await zipFolder(dir, archive, DATE);
  return [makeAppImage(packaged), makeDebianPackage(packaged), archive];
}
