import type { EntryKind } from '../../store/files/outcomes';

/** A file or folder whose name matches. Its path is relative to the folder that was searched. */
export interface SearchHit {
  path: string;
  kind: EntryKind;
}

export interface HitTreeNode {
  dirs: Map<string, HitTreeNode>;
  hits: Map<string, SearchHit>;
}

export type SearchResultRow =
  /** `index` counts hits only, not folders. */
  | { type: 'hit'; hit: SearchHit; name: string; depth: number; index: number }
  /** A folder that holds only another folder shares its row. */
  | { type: 'dir'; path: string; label: string; depth: number };

const emptyNode = (): HitTreeNode => ({ dirs: new Map(), hits: new Map() });

export function insert(node: HitTreeNode, hit: SearchHit) {
  const folders = hit.path.split('/');
  const name = folders.pop() ?? '';
  let at = node;
  for (const folder of folders) {
    const next = at.dirs.get(folder) ?? emptyNode();
    at.dirs.set(folder, next);
    at = next;
  }
  at.hits.set(name, hit);
}

/** Returns how many levels below a folder its nearest match lies. */
export function nearestHit(node: HitTreeNode, memo: Map<HitTreeNode, number>): number {
  const known = memo.get(node);
  if (known !== undefined) return known;
  const distance =
    node.hits.size > 0 ? 0 : 1 + Math.min(...[...node.dirs.values()].map((dir) => nearestHit(dir, memo)));
  memo.set(node, distance);
  return distance;
}

export function hiddenLast(a: string, b: string): number {
  const byDot = Number(a.startsWith('.')) - Number(b.startsWith('.'));
  return byDot || Number(a > b) - Number(a < b);
}

/**
 * Returns the matches as a tree: in each folder first its own, then its subfolders, those with the nearest matches
 * first.
 */
export function buildSearchResultRows(hits: readonly SearchHit[]): SearchResultRow[] {
  const root = emptyNode();
  for (const hit of hits) insert(root, hit);
  const memo = new Map<HitTreeNode, number>();
  const rows: SearchResultRow[] = [];
  let index = 0;

  const add = (node: HitTreeNode, prefix: string, depth: number) => {
    const distances = new Map([...node.dirs].map(([name, dir]) => [name, 1 + nearestHit(dir, memo)]));
    for (const name of node.hits.keys()) distances.set(name, 0);
    const sorted = [...distances].sort(([a, near], [b, far]) => near - far || hiddenLast(a, b));
    for (const [name] of sorted) {
      const hit = node.hits.get(name);
      let dir = node.dirs.get(name);
      let label = name;
      if (hit) {
        rows.push({ type: 'hit', hit, name, depth, index: index++ });
      } else {
        for (let only = onlyFolderIn(dir); only; only = onlyFolderIn(dir)) {
          label += `/${only[0]}`;
          dir = only[1];
        }
        rows.push({ type: 'dir', path: prefix + label, label, depth });
      }
      if (dir) add(dir, `${prefix}${label}/`, depth + 1);
    }
  };
  add(root, '', 0);
  return rows;
}

function onlyFolderIn(node: HitTreeNode | undefined) {
  return node?.hits.size === 0 && node.dirs.size === 1 ? [...node.dirs][0] : undefined;
}
