const BOX_COUNT = 5;

export type BoxKind = 'add' | 'del' | 'neutral';

/** Divides the boxes between added and removed lines. A side with any lines gets at least one box. */
export function boxKinds(additions: number | null, deletions: number | null): BoxKind[] {
  const counts = [additions, deletions].map((count) => Math.max(0, count ?? 0)) as [number, number];
  const total = counts[0] + counts[1];
  let [adds, dels] = counts.map(
    (count) => count && Math.max(1, Math.round((count / total) * BOX_COUNT)),
  ) as typeof counts;
  while (adds + dels > BOX_COUNT) {
    if (adds >= dels) adds--;
    else dels--;
  }
  return Array.from({ length: BOX_COUNT }, (_, place) =>
    place < adds ? 'add' : place < adds + dels ? 'del' : 'neutral',
  );
}
