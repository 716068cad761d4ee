import { quick } from './quick-schema';
import { z } from './z';

/** A list read row by row: one bad row costs the user that row and not the list. */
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

/**
 * Reads a page of a list that may also tell how long the whole list is. A reply that is no such page shows as an empty
 * one, with a warning that calls it by its `name`.
 */
export function parseCountedPage<T>(json: unknown, key: string, row: z.ZodType<T>, label: string, name = 'list') {
  const parsed = z.object({ [key]: z.array(z.unknown()), total_count: z.number().optional() }).safeParse(json);
  if (!parsed.success) {
    console.warn(`[${label}] malformed ${name} envelope`, parsed.error.issues, json);
    return { parsed: { items: [], dropped: 0 }, totalCount: 0 };
  }
  const { [key]: rows, total_count = 0 } = parsed.data;
  return { parsed: parseList(rows as unknown[], row, label), totalCount: total_count as number };
}

export function combineParsedLists<T>(parts: readonly ParsedList<T>[]): ParsedList<T> {
  return {
    items: parts.flatMap((part) => part.items),
    dropped: parts.reduce((sum, part) => sum + part.dropped, 0),
  };
}

/** Fetches pages one after another until one is not full. A failing page fails the whole call. */
export async function fetchAllPages<T>(
  fetchPage: (offset: number, limit: number) => Promise<ParsedList<T>>,
): Promise<ParsedList<T>> {
  const pages: ParsedList<T>[] = [];
  for (let offset = 0; ; offset += LIST_PAGE_SIZE) {
    const page = await fetchPage(offset, LIST_PAGE_SIZE);
    pages.push(page);
    // Dropped rows count too: a full page with a bad row has a successor.
    if (page.items.length + page.dropped < LIST_PAGE_SIZE) return combineParsedLists(pages);
  }
}
