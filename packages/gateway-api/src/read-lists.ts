import { quick } from './quick-schema';
import { z } from './z';

/** A list that was read row by row. A row that can't be read is dropped, and the others remain. */
export interface ParsedList<T> {
  items: T[];
  dropped: number;
}

/** Rows in each request when a whole collection is fetched. */
export const LIST_PAGE_SIZE = 200;

/** `label` names the rows in warnings, such as "devices". */
export function parseList<T>(rows: readonly unknown[], schema: z.ZodType<T>, label: string): ParsedList<T> {
  const rowSchema = quick(schema);
  const items: T[] = [];
  for (const row of rows) {
    const parsed = rowSchema.safeParse(row);
    if (parsed.success) items.push(parsed.data);
    else console.warn(`[${label}] malformed item, skipping`, parsed.error.issues, row);
  }
  return { items, dropped: rows.length - items.length };
}

/** Reads a reply that holds its rows under `key`, or that is itself the list when `key` is null. */
export function parsePage<T>(json: unknown, key: string | null, row: z.ZodType<T>, label: string): ParsedList<T> {
  const rows = z.array(z.unknown());
  const envelope = key === null ? rows : z.object({ [key]: rows }).transform((reply) => reply[key] as unknown[]);
  const parsed = envelope.safeParse(json);
  if (!parsed.success) throw new Error(`malformed ${label} list envelope: ${z.prettifyError(parsed.error)}`);
  return parseList(parsed.data, row, label);
}

export function combineParsedLists<T>(parts: readonly ParsedList<T>[]): ParsedList<T> {
  return {
    items: parts.flatMap((part) => part.items),
    dropped: parts.reduce((sum, part) => sum + part.dropped, 0),
  };
}

/**
 * Fetches pages one after another until one is not full. A failing page fails the whole call, and so does a list of
 * which no row can be read: it must not pass for an empty one.
 */
export async function fetchAllPages<T>(
  fetchPage: (offset: number, limit: number) => Promise<ParsedList<T>>,
  idOf: (row: T) => string,
): Promise<ParsedList<T>> {
  const pages: ParsedList<T>[] = [];
  const ids = new Set<string>();
  for (let offset = 0; ; offset += LIST_PAGE_SIZE) {
    const page = await fetchPage(offset, LIST_PAGE_SIZE);
    pages.push(page);
    const knownBefore = ids.size;
    for (const row of page.items) ids.add(idOf(row));
    // Dropped rows count, too: a page with an unreadable row may still be full.
    const isFull = page.items.length + page.dropped >= LIST_PAGE_SIZE;
    // Ends at a page without new rows: a gateway that ignores the offset would send the same page for ever.
    if (!isFull || ids.size === knownBefore) break;
  }
  const list = combineParsedLists(pages);
  if (list.dropped > 0 && ids.size === 0) throw new Error(`none of ${list.dropped} rows can be read`);
  return list;
}
