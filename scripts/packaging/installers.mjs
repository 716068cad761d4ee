import { dirname, join } from 'node:path';
import { makeDebianPackage } from './debian-package.mjs';
import { zipFolder } from './zip.mjs';

/**
 * Makes what people download, beside the packaged application.
 *
 * @param {import('./application-folder.mjs').PackagedApplication} packaged
 * @returns {Promise<string[]>} the paths of all artifacts
 */
export async function makeInstallers(packaged) {
  const { dir, identity, version } = packaged;
  const archive = join(dirname(dir), `${identity.executableName}-${version}-${process.platform}-${process.arch}.zip`);
  await zipFolder(dir, archive);
  return [archive, makeDebianPackage(packaged)];
}
