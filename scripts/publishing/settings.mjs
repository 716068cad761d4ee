import { createPrivateKey } from 'node:crypto';

const OF_APPLE = ['APPLE_SIGNING_IDENTITY', 'APPLE_ID', 'APPLE_APP_SPECIFIC_PASSWORD', 'APPLE_TEAM_ID'];
const OF_THE_BUCKET = ['R2_BUCKET', 'R2_ACCOUNT_ID', 'R2_ACCESS_KEY_ID', 'R2_SECRET_ACCESS_KEY'];
const OF_THE_RELEASE = ['VORN_PRODUCTION_GATEWAY', 'VORN_UPDATES_URL', 'VORN_UPDATES_PRIVATE_KEY'];
const SECRETS = ['APPLE_APP_SPECIFIC_PASSWORD', 'R2_SECRET_ACCESS_KEY', 'VORN_UPDATES_PRIVATE_KEY'];

/**
 * Takes the secrets out of the environment and returns them. Packages that are installed or run afterwards, and the
 * tools that they start, can't read them any more.
 */
export function takeSecrets(env) {
  const secrets = Object.fromEntries(SECRETS.flatMap((name) => (env[name] ? [[name, env[name]]] : [])));
  for (const name of SECRETS) delete env[name];
  return secrets;
}

/** Throws before anything is built if a release could not be signed, uploaded, used or updated. */
export function assertReleaseSettings(platform, env) {
  assertSettings([...(platform === 'darwin' ? OF_APPLE : []), ...OF_THE_BUCKET, ...OF_THE_RELEASE], env);
  try {
    createPrivateKey(env.VORN_UPDATES_PRIVATE_KEY);
  } catch {
    throw new Error('VORN_UPDATES_PRIVATE_KEY holds no private key: it takes the text of the file, not its name.');
  }
  // The application appends paths to both addresses. With a wrong one, it could not even download an update that
  // repairs it.
  const { VORN_PRODUCTION_GATEWAY: gateway, VORN_UPDATES_URL: updates } = env;
  if (!URL.canParse(gateway) || new URL(gateway).origin !== gateway) {
    throw new Error('VORN_PRODUCTION_GATEWAY takes an address without a path or a "/" at its end.');
  }
  if (!URL.canParse(updates) || !new URL(updates).href.endsWith('/')) {
    throw new Error('VORN_UPDATES_URL takes an address with a "/" at its end.');
  }
}

export function assertBucketSettings(env) {
  assertSettings(OF_THE_BUCKET, env);
}

function assertSettings(names, env) {
  const missing = names.filter((name) => !env[name]);
  if (missing.length === 0) return;
  throw new Error(`publish requires: ${missing.join(', ')}. See docs/RELEASING.md for the operator runbook.`);
}
