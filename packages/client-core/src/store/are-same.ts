/** Whether two lists hold the same things, in the same order. */
export const areSame = (one: readonly unknown[], other: readonly unknown[]) =>
  one === other || (one.length === other.length && one.every((value, index) => value === other[index]));
