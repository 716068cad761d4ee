import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { root } from '../set-up.mjs';

/** Libraries that are only used for the build, but leave something in it, like style rules or names of emoji. */
const LEFT_IN_THE_BUILD = ['node_modules/tailwindcss', 'node_modules/emoji-datasource'];

/**
 * Returns the licences of Node.js and of all libraries that the application may contain. A bundler's list would be
 * incomplete: it lacks fonts and everything that workers load.
 */
export function licences() {
  const { packages } = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8'));
  const libraries = Object.keys(packages).filter((path) => {
    // Libraries for other kinds of machines are listed, but not installed.
    const isInstalled = path.startsWith('node_modules/') && existsSync(join(root, path));
    return isInstalled && (LEFT_IN_THE_BUILD.includes(path) || !(packages[path].dev || packages[path].link));
  });
  const texts = libraries.map((path) => {
    const name = path.slice(path.lastIndexOf('node_modules/') + 'node_modules/'.length);
    const { version, license } = packages[path];
    return section(`${name} ${version} (${license})`, licenceFiles(join(root, path)));
  });
  return [section(`Node.js ${process.version}`, [licenceOfNode()].filter(Boolean)), ...texts].join('\n');
}

/** Returns the licences of one part, below its name. */
export function section(title, files) {
  const texts = files.map((file) => readFileSync(file, 'utf8').trim());
  return [title, '='.repeat(title.length), ...texts, ''].join('\n\n');
}

function licenceFiles(dir) {
  const names = readdirSync(dir);
  const licences = names.filter((name) => /^(licen[cs]e|copying|notice)/i.test(name));
  const found = licences.length ? licences : names.filter((name) => /^readme/i.test(name)); // it names the author
  return found.map((name) => join(dir, name));
}

/** Returns the path of the licence; undefined if Node.js was installed without it. */
export function licenceOfNode() {
  return [join(dirname(process.execPath), '../LICENSE'), '/usr/share/doc/nodejs/copyright'].find(existsSync);
}
