/** A line of a benchmark's outcome. Machines differ, so what counts is a ratio between two times of one run. */
export interface BenchRow {
  name: string;
  ratio: number;
  /** The ratio that it should not exceed. */
  bound: number;
  /** What the ratio was made from, as it is printed. */
  figures: Record<string, string>;
}

/** For times that the machine's other programs can only lengthen. */
export function least(values: readonly number[]): number {
  return Math.min(...values);
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}
