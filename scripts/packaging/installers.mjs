import { appendFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { makeAppImage, run } from './app-image.mjs';
import { LICENCES } from './application-folder.mjs';
import { makeDebianPackage } from './debian-package.mjs';
import { section } from './licences.mjs';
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
  const { dir, versionDir, identity, version } = packaged;
  addLibatomic(versionDir);
  const archive = join(dirname(dir), `${identity.executableName}-${version}-linux-x64.zip`);
  await zipFolder(dir, archive, DATE);
  return [makeAppImage(packaged), makeDebianPackage(packaged), archive];
}

/** Puts libatomic beside Node.js, which needs it since version 25: not every desktop has it. */
export function addLibatomic(versionDir) {
  const library = process.report.getReport().sharedObjects.find((path) => path.endsWith('/libatomic.so.1'));
  if (!library) return;
  run('install', ['--mode=644', library, versionDir]);
  run('patchelf', ['--set-rpath', '$ORIGIN', join(versionDir, 'node')]); // it looks in its own folder first
  const licences = ['/usr/share/doc/libatomic1/copyright', '/usr/share/common-licenses/GPL-3'];
  appendFileSync(join(versionDir, LICENCES), section('libatomic', licences));
}
