import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Rect } from '@vorn/shell/shell';
import { ensureConfigDir } from '../user-data';

const WINDOW_STATE_FILE = 'window_state.json';

export interface SavedWindowState {
  /** Missing, like `y`, if the file has no position. */
  x?: number;
  y?: number;
  width: number;
  height: number;
  maximized: boolean;
}

export function loadWindowState(configDir: string): SavedWindowState | null {
  let saved: unknown;
  try {
    saved = JSON.parse(readFileSync(join(configDir, WINDOW_STATE_FILE), 'utf8'));
  } catch {
    return null; // missing or unreadable: the window opens like the very first one
  }
  const { x, y, width, height, maximized } = Object(saved) as Record<string, unknown>;
  if (typeof width !== 'number' || typeof height !== 'number') return null;
  const place = typeof x === 'number' && typeof y === 'number' ? { x, y } : {};
  return { ...place, width, height, maximized: maximized === true };
}

/** Saves a window's state. `bounds` are those that it has while neither maximised nor minimised. */
export function saveWindowState(configDir: string, bounds: Rect, maximized: boolean): void {
  const { x, y, width, height } = bounds;
  try {
    ensureConfigDir(configDir);
    writeFileSync(join(configDir, WINDOW_STATE_FILE), JSON.stringify({ x, y, width, height, maximized }));
  } catch {
    // the position is not important, and the next move saves it again
  }
}
