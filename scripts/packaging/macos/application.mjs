import { cpSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { assertSignature } from '../check-package.mjs';
import { runOrThrow } from '../run-or-throw.mjs';
import { buildIcon } from './icons.mjs';

/**
 * Makes the application that people see in the Finder. macOS delivers links only to native applications, which the
 * packaged folder isn't. So a small AppleScript application contains the folder and starts it. Once signed, it must not
 * change any more.
 *
 * @param {import('../application-folder.mjs').PackagedApplication} packaged
 */
export async function makeApplication({ dir, versionDir, identity, version }, signingIdentity) {
  const path = join(dirname(dir), `${identity.appName}.app`);
  rmSync(path, { recursive: true, force: true });
  runOrThrow('osacompile', ['-o', path, '-'], starter(identity));
  await buildIcon(join(path, 'Contents/Resources/icon.icns'));

  const list = join(path, 'Contents/Info.plist');
  const made = JSON.parse(runOrThrow('plutil', ['-convert', 'json', '-o', '-', list]));
  writeFileSync(list, JSON.stringify({ ...made, ...information(identity, version) }));
  runOrThrow('plutil', ['-convert', 'xml1', list]);

  // The programs are signed in the packaged folder itself, since updates are made of the same files.
  if (signingIdentity) sign(programsIn(versionDir), signingIdentity);
  cpSync(dir, join(path, 'Contents/Resources/app'), { recursive: true });
  sign([path], signingIdentity);
  if (signingIdentity) assertSignature(path);
  return path;
}

/** Returns the AppleScript of the small application. */
export function starter({ executableName }) {
  return `
on startWith(argument)
  set launcher to (POSIX path of (path to me)) & "Contents/Resources/app/${executableName}"
  do shell script (quoted form of launcher) & argument & " > /dev/null 2>&1 &"
end startWith

on run
  startWith("")
end run

on open location address
  startWith(" " & quoted form of address)
end open location
`;
}

/** Returns the entries of the application's `Info.plist`. */
export function information({ appName, bundleId, protocolScheme }, version) {
  return {
    CFBundleIdentifier: bundleId,
    CFBundleName: appName,
    CFBundleShortVersionString: version,
    CFBundleVersion: version,
    CFBundleIconFile: 'icon',
    CFBundleIconName: undefined, // removes the icon of script applications, which would replace ours
    CFBundleURLTypes: [{ CFBundleURLName: appName, CFBundleURLSchemes: [protocolScheme] }],
    NSMicrophoneUsageDescription: 'Vorn uses the microphone to dictate into the composer.',
  };
}

function programsIn(versionDir) {
  const names = readdirSync(versionDir, { recursive: true });
  return names
    .filter((name) => name === 'node' || /\.node$|vorn-toolbox-user$/.test(name))
    .map((name) => join(versionDir, name));
}

/**
 * Signs files. Without an identity, the signature doesn't name the maker. It is still needed, since Macs start no
 * unsigned application.
 */
function sign(paths, identity) {
  const entitlements = join(import.meta.dirname, 'entitlements.plist');
  const hardened = ['--timestamp', '--options', 'runtime', '--entitlements', entitlements];
  runOrThrow('codesign', ['--force', '--sign', identity || '-', ...(identity ? hardened : []), ...paths]);
}
