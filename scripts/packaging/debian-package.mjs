import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { menuEntry, packageEntryName } from '../../platform/shell/src/desktop/desktop-entry.mjs';
import { buildValues } from '../build-values.mjs';
import { root } from '../set-up.mjs';
import { LICENCES } from './application-folder.mjs';
import { openToEveryone } from './open-to-everyone.mjs';
import { runOrThrow } from './run-or-throw.mjs';

/** @param {import('./application-folder.mjs').PackagedApplication} packaged */
export function makeDebianPackage({ dir, versionDir, identity, version }) {
  const name = identity.executableName;
  const path = join(dirname(dir), `${name}_${version}_amd64.deb`);
  const tree = mkdtempSync(`${dir}-deb-`);
  try {
    const add = (file, content) => {
      mkdirSync(dirname(join(tree, file)), { recursive: true });
      writeFileSync(join(tree, file), content);
    };
    cpSync(dir, join(tree, 'usr/lib', name), { recursive: true });
    const entry = `usr/share/applications/${packageEntryName(identity)}.desktop`;
    add(entry, menuEntry(identity, { program: name, icon: name }));
    add(`usr/share/icons/hicolor/512x512/apps/${name}.png`, readFileSync(join(root, 'resources/icon-linux.png')));
    add(`usr/share/doc/${name}/copyright`, readFileSync(join(versionDir, LICENCES)));
    mkdirSync(join(tree, 'usr/bin'));
    symlinkSync(`../lib/${name}/${name}`, join(tree, 'usr/bin', name));
    const kilobytes = Number.parseInt(runOrThrow('du', ['--apparent-size', '-sk', tree]), 10);
    add('DEBIAN/control', control(identity, version, kilobytes));
    openToEveryone(tree);
    runOrThrow('dpkg-deb', ['--root-owner-group', '-Zxz', '--build', tree, path]);
  } finally {
    rmSync(tree, { recursive: true });
  }
  return path;
}

/**
 * Returns the package's description. Chromium is recommended, not required: some distributions have it in another form
 * than a package, and other browsers also work. Debian has its languages in a package of their own, without which all
 * dates are American. Plasma has a keyring of its own.
 */
function control({ appName, executableName }, version, kilobytes) {
  const values = buildValues();
  return `Package: ${executableName}
Version: ${version}
Architecture: amd64
Installed-Size: ${kilobytes}
Maintainer: ${appName} <${JSON.parse(values.__SUPPORT_EMAIL__)}>
Homepage: ${JSON.parse(values.__HOME_PAGE__)}
Section: devel
Priority: optional
Depends: libc6 (>= 2.28), libstdc++6, procps, xdg-utils, desktop-file-utils
Recommends: chromium | google-chrome-stable | microsoft-edge-stable, chromium-l10n | google-chrome-stable | microsoft-edge-stable, xdg-desktop-portal-gtk | xdg-desktop-portal-backend, x11-utils, git, gnome-keyring | plasma-workspace
Description: AI agent that works on your own machines
 Hand work to an AI agent, watch it work, answer its questions and keep the
 results.
`;
}
