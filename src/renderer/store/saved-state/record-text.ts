import { CURRENT_VERSION } from './migrations';
import type { PersistedState } from './persisted-state';

/** The key of the window's state in the local storage. */
export const ROOT_KEY = 'vorn:store';

export function recordText(state: PersistedState): string {
  return JSON.stringify({ state, version: CURRENT_VERSION }, replacer);
}

/** Reads a stored record. An unreadable one gives no state, and the window starts anew. */
export function parseRecord(text: string | null): { state: unknown; version: number } {
  try {
    const { state, version } = JSON.parse(text ?? '{}', reviver);
    return { state, version: typeof version === 'number' ? version : CURRENT_VERSION };
  } catch (error) {
    console.error('[saved-state] the stored record cannot be read:', error);
    return { state: null, version: CURRENT_VERSION };
  }
}

// Sets and maps are stored as tagged objects. Records of the first version have some.

function replacer(_key: string, value: unknown): unknown {
  if (value instanceof Set) return { __t: 'Set', v: [...value] };
  if (value instanceof Map) return { __t: 'Map', v: [...value] };
  return value;
}

function reviver(_key: string, value: unknown): unknown {
  if (typeof value !== 'object' || value === null || !('__t' in value && 'v' in value)) return value;
  const { __t: tag, v: members } = value;
  if (!Array.isArray(members)) return value;
  if (tag === 'Set') return new Set(members);
  if (tag === 'Map' && members.every(Array.isArray)) return new Map(members as [unknown, unknown][]);
  return value;
}
