/** Returns the message of an error, with that of its cause. Errors of `fetch` only give the reason in the cause. */
export function messageOf(error: unknown): string {
  // When several addresses were tried, only the single attempts have a reason.
  if (error instanceof AggregateError && error.errors.length > 0) return messageOf(error.errors[0]);
  if (!(error instanceof Error)) return String(error);
  return error.cause instanceof Error ? `${error.message}: ${messageOf(error.cause)}` : error.message;
}
