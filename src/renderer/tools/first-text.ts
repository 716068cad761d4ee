/** The first of these arguments that says something; null if none does. The agent can leave any out, or pass anything. */
export const firstText = (...args: unknown[]): string | null =>
  args.find((arg): arg is string => typeof arg === 'string' && arg !== '') ?? null;
