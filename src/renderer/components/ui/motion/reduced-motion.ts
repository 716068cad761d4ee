/** Call it anew at each use, since the setting may change while the window is open. */
export const prefersReducedMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches;
