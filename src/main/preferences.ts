import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ensureConfigDir } from './user-data';

/** The settings that the main process itself needs. The pages keep all others. */
export class Preferences {
  readonly #configDir: string;
  #keepRunningInBackground: boolean;

  constructor(configDir: string, platform: NodeJS.Platform) {
    this.#configDir = configDir;
    this.#keepRunningInBackground = platform === 'linux' && this.#load().keepRunningInBackground === true;
  }

  /** Whether the application keeps running when its last window closes. Only used on Linux. */
  get keepRunningInBackground() {
    return this.#keepRunningInBackground;
  }

  /** Throws if the setting can't be saved. It then stays unchanged. */
  setKeepRunningInBackground(enabled: boolean) {
    // The file is read again, since a newer version may have added keys.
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
      return {}; // the file is missing or broken
    }
  }
}
