import { dirname, join } from 'node:path';
import { runOrThrow } from '../run-or-throw.mjs';
import { makeApplication } from './application.mjs';
import { makeDiskImage } from './disk-image.mjs';
import { notarise } from './notarise.mjs';

/**
 * Makes a disk image and a ZIP archive with the application. It is signed and notarised if the settings for that are
 * given.
 *
 * @param {import('../application-folder.mjs').PackagedApplication} packaged
 */
export async function makeMacInstallers(packaged) {
  const { APPLE_SIGNING_IDENTITY, APPLE_ID, APPLE_APP_SPECIFIC_PASSWORD, APPLE_TEAM_ID } = process.env;
  const { dir, identity, version } = packaged;
  const name = join(dirname(dir), `${identity.executableName}-${version}-darwin-${process.arch}`);
  const [image, archive] = [`${name}.dmg`, `${name}.zip`];
  const application = await makeApplication(packaged, APPLE_SIGNING_IDENTITY);
  const zip = () => runOrThrow('ditto', ['-c', '-k', '--keepParent', application, archive]);
  zip();
  if (APPLE_SIGNING_IDENTITY && APPLE_ID && APPLE_APP_SPECIFIC_PASSWORD && APPLE_TEAM_ID) {
    notarise(application, archive);
    zip();
  }
  await makeDiskImage(application, image);
  return [image, archive];
}
