// `npm run make`: what people download, in `dist`.
import { packageApplication } from './packaging/application-folder.mjs';
import { makeInstallers } from './packaging/installers.mjs';
import { fail } from './set-up.mjs';

try {
  for (const path of await makeInstallers(await packageApplication())) console.log(path);
} catch (error) {
  fail(error.message);
}
