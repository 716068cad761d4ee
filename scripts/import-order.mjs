// Checks that each folder in src/renderer imports only from those above it in the table of ARCHITECTURE.md.
import { readdirSync, readFileSync } from 'node:fs';
import { join, posix, resolve } from 'node:path';

const root = resolve(import.meta.dirname, '..');
const page = join(root, 'src/renderer');

/** Matches the files that are checked. Tests, samples and the gallery may import anything. */
const CHECKED = /^(?!gallery\/|node_modules\/)[^/]+\/.*(?<!\.test|\.samples)\.tsx?$/;
const IMPORT = /\b(?:from|import)\s*\(?\s*'(\.[^']*)'/g;

const [, table = ''] = readFileSync(join(root, 'ARCHITECTURE.md'), 'utf8').split('| folder of `src/renderer` |');
const folders = [...table.split('\n\n')[0].matchAll(/^\| `([^`]+)`/gm)].map(([, folder]) => folder);

/** Returns the row of a file's folder in the table, from 0. `components/ui` has a row of its own. */
function rowOf(file) {
  const around = folders.filter((folder) => file.startsWith(`${folder}/`));
  return folders.indexOf(around.toSorted((a, b) => b.length - a.length)[0]);
}

const faults = [];
for (const name of readdirSync(page, { recursive: true })) {
  const file = name.replaceAll('\\', '/');
  if (!CHECKED.test(file)) continue;
  if (rowOf(file) < 0) faults.push(`src/renderer/${file}: its folder is missing in the table of ARCHITECTURE.md.`);
  for (const [, path] of readFileSync(join(page, file), 'utf8').matchAll(IMPORT)) {
    const imported = posix.join(posix.dirname(file), path);
    if (rowOf(imported) > rowOf(file)) {
      faults.push(`src/renderer/${file} imports ${imported}, whose folder stands further down in ARCHITECTURE.md.`);
    }
  }
}
for (const fault of faults) console.error(fault);
process.exitCode = faults.length === 0 ? 0 : 1;
