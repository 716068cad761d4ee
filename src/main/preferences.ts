import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ensureConfigDir } from './user-data';

/** The settings that the main process itself needs; everything else a user can set lies with the pages. */
export class Preferences {
  readonly #configDir: string;
  #keepRunningInBackground: boolean;

  constructor(configDir: string, platform: NodeJS.Platform) {
    this.#configDir = configDir;
    this.#keepRunningInBackground = platform === 'linux' && this.#load().keepRunningInBackground === true;
  }

  /** Whether the application stays when its last window closes. Honoured on Linux alone. */
  get keepRunningInBackground() {
    return this.#keepRunningInBackground;
  }

  /** Throws when it can't be kept, and nothing has changed then. */
  setKeepRunningInBackground(enabled: boolean) {
    // Read again: the file may hold keys of a newer version.
    const preferences = { ...this.#load(), keepRunningInBackground: enabled };
    ensureConfigDir(this.#configDir);
    writeFileSync(this.#path, JSON.stringify(preferences));
    this.#keepRunningInBackground = enabled;
  }

  get #path() {
    return join(this.#configDir, 'preferences.json');
  }

  #load(): Record<string, unknown> {
    try {
      const preferences: unknown = JSON.parse(readFileSync(this.#path, 'utf8'));
      return preferences !== null && typeof preferences === 'object' && !Array.isArray(preferences)
        ? { ...preferences }
        : {};
    } catch {
      return {}; // no file yet, or a broken one
    }
  }
}
