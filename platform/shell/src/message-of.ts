/** What an error says. One that `fetch` throws says why in its cause alone. */
export function messageOf(error: unknown): string {
  // A connection that was tried at several addresses: only the attempts say what went wrong.
  if (error instanceof AggregateError && error.errors.length > 0) return messageOf(error.errors[0]);
  if (!(error instanceof Error)) return String(error);
  return error.cause instanceof Error ? `${error.message}: ${messageOf(error.cause)}` : error.message;
}
