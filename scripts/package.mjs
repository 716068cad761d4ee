// `npm run package`: makes the application as a folder in `dist`. `npm run make` also makes installers of it.
import { packageApplication } from './packaging/application-folder.mjs';
import { fail } from './set-up.mjs';

try {
  const { dir, identity, version } = await packageApplication(process.argv[2]);
  console.log(`${dir}/${identity.executableName} starts ${identity.appName} ${version}.`);
} catch (error) {
  fail(error.message);
}
