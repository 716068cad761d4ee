// `npm run make`: makes the installers in `dist`.
import { packageApplication } from './packaging/application-folder.mjs';
import { assertInstallersCanBeMade } from './packaging/check-package.mjs';
import { fail } from './set-up.mjs';

try {
  assertInstallersCanBeMade();
  const packaged = await packageApplication();
  const { makeInstallers } = await import('./packaging/installers.mjs'); // needs packages that were just installed
  for (const path of await makeInstallers(packaged)) console.log(path);
} catch (error) {
  fail(error.message);
}
