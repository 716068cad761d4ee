/** Returns whole numbers from 0 up to, and without, `sides`; the same ones again for the same seed. */
export function createDice(seed: number) {
  let state = seed;
  return (sides: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * sides);
  };
}
