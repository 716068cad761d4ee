/** All chips have the same height, so that a transcript keeps its own when one chip replaces another. */
export const CHIP_LOOK =
  'border-line-faint bg-surface-raised text-muted text-small h-pill flex max-w-full items-center gap-1.5 rounded-full border px-2.5';
