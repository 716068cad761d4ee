export interface FilePart<File> {
  key: number;
  files: readonly File[];
}

/** How many files a new part takes, and to how many it can grow when others come in between. */
const [PART_FILES, MOST_FILES] = [25, 50];

/**
 * Cuts a list of files into parts. `before` are the parts of the list before it changed: files stay in their part,
 * which also stays when its first file goes.
 */
export function partsOf<File extends { path: string }>(
  files: readonly File[],
  before: readonly FilePart<File>[],
): FilePart<File>[] {
  const keys = new Map(before.flatMap((part) => part.files.map(({ path }) => [path, part.key])));
  const parts = new Map<number, File[]>();
  let next = Math.max(0, ...before.map(({ key }) => key)) + 1;
  let last: { key: number; files: File[]; limit: number } | null = null;
  for (const file of files) {
    const known = keys.get(file.path);
    const isAtHome = known !== undefined && known === last?.key;
    const leadsHome = known !== undefined && !parts.has(known);
    if (!last || leadsHome || (!isAtHome && last.files.length >= last.limit)) {
      last = leadsHome ? { key: known, files: [], limit: MOST_FILES } : { key: next++, files: [], limit: PART_FILES };
      parts.set(last.key, last.files);
    }
    last.files.push(file);
  }
  return Array.from(parts, ([key, files]) => ({ key, files }));
}
