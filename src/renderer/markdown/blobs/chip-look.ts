/** All chips are of one height, so that a transcript keeps its own while they come and go. */
export const CHIP_LOOK =
  'border-line-faint bg-surface-raised text-muted text-small h-pill flex max-w-full items-center gap-1.5 rounded-full border px-2.5';
