/** One result of a benchmark. Machines differ, so what counts is the ratio of two times from the same run. */
export interface BenchRow {
  name: string;
  ratio: number;
  /** The ratio that it should not exceed. */
  bound: number;
  /** The figures behind the ratio, as they are printed. */
  figures: Record<string, string>;
}

/** Returns the shortest time. The machine's other programs can only lengthen a time. */
export function least(values: readonly number[]): number {
  return Math.min(...values);
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}
