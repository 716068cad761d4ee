import { vi } from 'vitest';

// What tests wait for takes a moment, and on a busy machine many: only what never comes should fail.
const TIMEOUT_MS = 20_000;

const { waitFor, waitUntil } = vi;
vi.waitFor = (callback, options) => waitFor(callback, patient(options));
vi.waitUntil = (callback, options) => waitUntil(callback, patient(options));

function patient(options: number | { timeout?: number; interval?: number } = {}) {
  return typeof options === 'number' ? options : { timeout: TIMEOUT_MS, ...options };
}
