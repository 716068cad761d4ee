/** A thin line at rest, a full one under the pointer. */
export const LINK_LOOK =
  'text-accent-ink decoration-accent-ink/40 underline decoration-1 underline-offset-2 hover:decoration-current';
