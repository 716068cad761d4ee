// Puts a packaged application on a feed and signs it:
// `node scripts/publish-update.mjs PACKAGE WEBROOT --key private.pem [--cohort staging]`
import { createHash, createPublicKey, sign } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { parseArgs, promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { fail } from './set-up.mjs';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { key: { type: 'string' }, cohort: { type: 'string', default: 'prod' } },
});
const [packageDir, webRoot] = positionals;
if (!packageDir || !webRoot || !values.key) {
  fail('node scripts/publish-update.mjs PACKAGE WEBROOT --key PRIVATE.pem [--cohort staging]');
}

for (const path of [join(packageDir, 'current'), values.key]) if (!existsSync(path)) fail(`There is no ${path}.`);

const key = readFileSync(values.key);
const version = readFileSync(join(packageDir, 'current'), 'utf8').trim();
if (!/^\d+\.\d+\.\d+$/.test(version)) fail(`"${version}" is no version that an application would update to.`);
const versionDir = join(packageDir, 'versions', version);
const { updates } = JSON.parse(readFileSync(join(versionDir, 'package.json'), 'utf8'));
if (!updates.url || !updates.publicKey) {
  fail('It would be the last update: VORN_UPDATES_URL or VORN_UPDATES_PUBLIC_KEY was not set for this package.');
}
if (!createPublicKey(updates.publicKey).equals(createPublicKey(key))) {
  console.warn('The package was built for another key. Applications that were built for that one, too, refuse it.');
}
const releaseDir = join(webRoot, 'desktop/releases', version);
const channelDir = join(webRoot, 'desktop/channels', values.cohort);
mkdirSync(releaseDir, { recursive: true });
mkdirSync(channelDir, { recursive: true });

const paths = readdirSync(versionDir, { withFileTypes: true, recursive: true })
  .filter((entry) => entry.isFile())
  .map((entry) => join(entry.parentPath, entry.name))
  .sort();
const files = await Promise.all(paths.map(publish));

/** Files are named by their content, so the same release can be published for several kinds of machines. */
async function publish(path) {
  const content = readFileSync(path);
  const sha256 = createHash('sha256').update(content).digest('hex');
  writeFileSync(join(releaseDir, sha256), await promisify(gzip)(content));
  return {
    path: relative(versionDir, path).split(sep).join('/'),
    size: content.length,
    sha256,
    executable: (statSync(path).mode & 0o100) !== 0,
  };
}

// Last, and at once: clients ask for the files as soon as they see it.
const platform = `${process.platform}-${process.arch}`;
const manifest = JSON.stringify({ version, platform, filesURL: `../../releases/${version}/`, files });
const signature = sign(null, Buffer.from(manifest), key).toString('base64');
const feedFile = join(channelDir, `${platform}.json`);
writeFileSync(`${feedFile}.next`, JSON.stringify({ manifest, signature }));
renameSync(`${feedFile}.next`, feedFile);
console.log(`${feedFile} offers ${version}: ${files.length} files.`);
