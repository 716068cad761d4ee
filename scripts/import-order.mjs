// Checks that each folder in src/renderer imports only from those above it in the table of ARCHITECTURE.md, and that
// the files and names which that text gives exist.
import { readdirSync, readFileSync } from 'node:fs';
import { join, posix, resolve } from 'node:path';

const root = resolve(import.meta.dirname, '..');
const architecture = readFileSync(join(root, 'ARCHITECTURE.md'), 'utf8');

/** Matches the files that are checked. Tests, samples and the gallery may import anything. */
const CHECKED = /^src\/renderer\/((?!gallery\/)[^/]+\/.*(?<!\.test|\.samples)\.tsx?)$/;
const IMPORT = /\b(?:from|import)\s*\(?\s*'(?:@vorn\/renderer\/|(?=\.))([^']*)'/g;

const [, table = ''] = architecture.split('| folder of `src/renderer` |');
const folders = [...table.split('\n\n')[0].matchAll(/^\| `([^`]+)`/gm)].map(([, folder]) => folder);

/** Returns the row of a file's folder in the table, from 0. `components/ui` has a row of its own. */
function rowOf(file) {
  const around = folders.filter((folder) => file.startsWith(`${folder}/`));
  return folders.indexOf(around.toSorted((a, b) => b.length - a.length)[0]);
}

const paths = ['packages', 'platform', 'resources', 'scripts', 'src', 'tests'].flatMap((folder) =>
  readdirSync(join(root, folder), { recursive: true })
    .map((name) => `${folder}/${name.replaceAll('\\', '/')}`)
    .filter((path) => !path.includes('/node_modules')),
);
const faults = [];
let code = '';
for (const path of paths) {
  if (!/\.(tsx?|mjs|css)$/.test(path)) continue;
  const text = readFileSync(join(root, path), 'utf8');
  code += text;
  const [, file] = CHECKED.exec(path) ?? [];
  if (!file) continue;
  if (rowOf(file) < 0) faults.push(`${path}: its folder is missing in the table of ARCHITECTURE.md.`);
  for (const [, name] of text.matchAll(IMPORT)) {
    const imported = name.startsWith('.') ? posix.join(posix.dirname(file), name) : name;
    if (rowOf(imported) > rowOf(file)) {
      faults.push(`${path} imports ${imported}, whose folder stands further down in ARCHITECTURE.md.`);
    }
  }
}

const files = paths.map((path) => `/${path}\n`).join('');
/** Whether a path ends like this, or the code has this word. "NAME" and "FILE" stand for any name. */
function exists(name) {
  const pattern = name.replaceAll('.', '\\.').replace(/NAME|FILE/, '[^/\\n]+');
  const isPath = /\/|\.(tsx?|mjs|css|md|sh)$/.test(name);
  return isPath ? new RegExp(`/${pattern}\n`).test(files) : new RegExp(`\\b${pattern}\\b`).test(code);
}
const given = [...architecture.matchAll(/`([^`\n]+)`/g)].flatMap(
  ([, text]) => text.match(/(?<![\w-])[a-z][\w./-]*\w/gi) ?? [],
);
const names = new Set([...given, ...folders.map((folder) => `src/renderer/${folder}`)]);
for (const name of names) if (!exists(name)) faults.push(`ARCHITECTURE.md gives ${name}, which doesn't exist.`);

for (const fault of faults) console.error(fault);
process.exitCode = faults.length === 0 ? 0 : 1;
