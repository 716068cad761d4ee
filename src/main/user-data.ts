import { chmodSync, mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { APP_IDENTITY } from './app-identity';

/** Returns the application's folder in the place where the operating system keeps application data. */
export function defaultUserDataDir(): string {
  return join(applicationDataDir(), APP_IDENTITY.userDataName);
}

function applicationDataDir(): string {
  const home = homedir();
  if (process.platform === 'darwin') return join(home, 'Library', 'Application Support');
  if (process.platform === 'win32') return process.env.APPDATA || join(home, 'AppData', 'Roaming');
  return process.env.XDG_CONFIG_HOME || join(home, '.config');
}

/** Creates the folder for secrets and settings, which only its owner may open. Call this before each write into it. */
export function ensureConfigDir(configDir: string): void {
  mkdirSync(configDir, { recursive: true, mode: 0o700 });
  chmodSync(configDir, 0o700);
}
