import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** Returns the folder for the user's downloads, or the home folder if there is none. */
export function downloadsFolder(home = homedir(), env = process.env): string {
  const folders = [linuxDownloads(home, env), join(home, 'Downloads')];
  return folders.find((folder) => folder !== null && existsSync(folder)) ?? home;
}

/** Reads the folder from `user-dirs.dirs`, since Linux desktops name it in the user's language. */
function linuxDownloads(home: string, env: NodeJS.ProcessEnv): string | null {
  if (process.platform !== 'linux') return null;
  try {
    const dirs = readFileSync(join(env.XDG_CONFIG_HOME || join(home, '.config'), 'user-dirs.dirs'), 'utf8');
    return /^XDG_DOWNLOAD_DIR="(.*)"/m.exec(dirs)?.[1]?.replace(/^\$HOME/, home) ?? null;
  } catch {
    return null; // this desktop keeps no such list
  }
}
