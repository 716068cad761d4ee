// `npm run offer -- 1.4.1 prod`: makes this release the one to which the applications of a cohort update. Cohorts are
// "prod" and "staging".
import { MACHINES } from './packaging/check-package.mjs';
import { offerRelease } from './publishing/release.mjs';
import { assertBucketSettings, takeSecrets } from './publishing/settings.mjs';
import { fail, setUp } from './set-up.mjs';

const [version, cohort] = process.argv.slice(2);
try {
  if (!['prod', 'staging'].includes(cohort)) throw new Error('npm run offer -- VERSION prod|staging');
  assertBucketSettings(process.env);
  const secrets = takeSecrets(process.env);
  await setUp();
  const { openBucket } = await import('./publishing/bucket.mjs');
  const machines = await offerRelease(version, cohort, openBucket({ ...process.env, ...secrets }), MACHINES);
  console.log(`"${cohort}" updates to ${version} now, on ${machines.join(', ')}.`);
} catch (error) {
  fail(error.message);
}
