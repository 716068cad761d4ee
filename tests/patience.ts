import { vi } from 'vitest';

// How long tests wait before they fail. Usually a moment is enough, but a busy machine can take many times longer.
const TIMEOUT_MS = 60_000;

const { waitFor, waitUntil } = vi;
vi.waitFor = (callback, options) => waitFor(callback, patient(options));
vi.waitUntil = (callback, options) => waitUntil(callback, patient(options));

function patient(options: number | { timeout?: number; interval?: number } = {}) {
  return typeof options === 'number' ? options : { timeout: TIMEOUT_MS, ...options };
}
