/*
 * Runs the plug-ins view in a built page and sets the longest hold of a typed letter against the
 * tolerable time, as a single row with bound 1.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './plugins-page.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

/**
 * Goes both to the page and into the row's name, so the two can't differ.
 */
const PLUGINS = 500;

/** Measures how long the page is held while somebody searches hundreds of plug-ins. */
export default async function pluginsPage(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'plugins-page.page.tsx');
  const hold = await runInPage<Awaited<ReturnType<typeof measure>>>(entry, { count: PLUGINS });
  return [
    {
      name: `the longest that a letter in the search of ${PLUGINS} plug-ins holds the page, against ${TOLERABLE_MS} ms`,
      ratio: hold / TOLERABLE_MS,
      bound: 1,
      figures: { longest: `${hold.toFixed(1)} ms` },
    },
  ];
}
