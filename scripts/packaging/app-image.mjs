import { execFileSync } from 'node:child_process';
import { appendFileSync, cpSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { menuEntry } from '../../platform/shell/src/desktop/desktop-entry.mjs';
import { root } from '../set-up.mjs';
import { openToEveryone } from './open-to-everyone.mjs';

const runtimeSource = join(import.meta.dirname, 'app-image/runtime.c');

/**
 * The licences of the libraries in the runtime. One of them demands its source beside the application, so that people
 * can link it with their own version.
 */
const runtimeLicences = [
  ...['libc6-dev', 'libsquashfuse-dev', 'libzstd-dev'].map((name) => `/usr/share/doc/${name}/copyright`),
  '/usr/share/common-licenses/LGPL-2.1',
];

/**
 * Makes an AppImage: one file that starts the application. It is a small program, followed by a file system with the
 * packaged folder.
 *
 * @param {import('./application-folder.mjs').PackagedApplication} packaged
 */
export function makeAppImage({ dir, identity, version }) {
  const name = identity.executableName;
  const path = join(dirname(dir), `${name}-${version}-x86_64.AppImage`);
  const work = mkdtempSync(`${dir}-image-`);
  try {
    const tree = join(work, 'tree');
    cpSync(dir, tree, { recursive: true });
    symlinkSync(name, join(tree, 'AppRun'));
    cpSync(join(root, 'resources/icon-linux.png'), join(tree, `${name}.png`));
    symlinkSync(`${name}.png`, join(tree, '.DirIcon'));
    writeFileSync(join(tree, `${name}.desktop`), menuEntry(identity, { program: name, icon: name }));

    const runtime = join(work, 'runtime');
    const names = [`-DAPP_NAME="${name}"`, `-DAPP_VERSION="${version}"`];
    const libraries = ['-lsquashfuse', '-lzstd'];
    run('cc', ['-O2', '-s', '-static', '-Wall', ...names, runtimeSource, ...libraries, '-o', runtime]);
    writeFileSync(join(tree, 'runtime-licences.txt'), runtimeLicences.map((file) => readFileSync(file)).join('\n'));
    cpSync(runtimeSource, join(tree, 'runtime.c'));
    openToEveryone(tree);

    const image = join(work, 'image');
    run('mksquashfs', [tree, image, '-comp', 'zstd', '-all-root', '-no-xattrs', '-quiet', '-no-progress']);

    const program = readFileSync(runtime);
    program.write('AI\x02', 8); // by these bytes, desktops recognise an AppImage
    writeFileSync(path, program, { mode: 0o755 });
    appendFileSync(path, readFileSync(image));
  } finally {
    rmSync(work, { recursive: true });
  }
  return path;
}

/** Runs a tool. Unlike `runOrThrow`, this also shows the warnings of a compiler that succeeds. */
export function run(tool, args) {
  try {
    execFileSync(tool, args, { stdio: ['ignore', 'ignore', 'inherit'] });
  } catch {
    throw new Error(
      `"${tool}" failed. If packages are missing: sudo apt-get install gcc libsquashfuse-dev libzstd-dev patchelf squashfs-tools`,
    );
  }
}
