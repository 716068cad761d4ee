/**
 * Makes abort errors, and recognizes them by name, whatever their class.
 */
export function abortError() {
  return new DOMException('Aborted', 'AbortError');
}

export function isAbortError(error: unknown) {
  return typeof error === 'object' && error !== null && 'name' in error && error.name === 'AbortError';
}
