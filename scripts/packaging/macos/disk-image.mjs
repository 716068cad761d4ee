import { cpSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { basename, join } from 'node:path';
import { runOrThrow } from '../run-or-throw.mjs';
import { buildDmgIcon } from './icons.mjs';

/** Returns an AppleScript that arranges the disk's window: the application, and the folder to drag it to. */
const layout = (name) => `
tell application "Finder" to tell disk "${name}"
  open
  tell container window
    set current view to icon view
    set toolbar visible to false
    set statusbar visible to false
    set bounds to {200, 200, 720, 540}
    set arrangement of its icon view options to not arranged
    set icon size of its icon view options to 96
    set position of item "${name}.app" to {140, 150}
    set position of item "Applications" to {380, 150}
  end tell
  close
  delay 5 -- it writes this down in its own time
end tell
`;

/** @param {string} application */
export async function makeDiskImage(application, path) {
  const name = basename(application, '.app');
  const disk = `/Volumes/${name}`;
  const work = mkdtempSync(`${path}-`);
  try {
    const content = join(work, 'content');
    cpSync(application, join(content, basename(application)), { recursive: true, verbatimSymlinks: true });
    symlinkSync('/Applications', join(content, 'Applications'));
    await buildDmgIcon(join(content, '.VolumeIcon.icns'));
    const draft = join(work, 'draft.dmg');
    runOrThrow('hdiutil', ['create', '-srcfolder', content, '-volname', name, '-format', 'UDRW', draft]);
    runOrThrow('hdiutil', ['attach', '-noautoopen', draft]);
    try {
      runOrThrow('SetFile', ['-a', 'C', disk]); // marks the disk as having an icon of its own
      runOrThrow('osascript', ['-'], layout(name));
    } finally {
      runOrThrow('hdiutil', ['detach', disk]);
    }
    runOrThrow('hdiutil', ['convert', draft, '-format', 'ULFO', '-ov', '-o', path]);
  } finally {
    rmSync(work, { recursive: true });
  }
}
