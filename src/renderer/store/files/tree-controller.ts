import { isSameData } from '@vorn/client-core/store/same-data';
import { joinPath, SEPARATORS } from '@vorn/gateway-api/paths';
import { trimTrailing } from '@vorn/gateway-api/trim';
import { useSyncExternalStore } from 'react';
import { type FileStore, fileStore } from './file-store';
import type { FailureReason, FolderEntry, UnavailableReason } from './outcomes';
import type { FolderDoc } from './resource-doc';
import { type FileRef, isBelow, type Move, pathAfter, refKey } from './resource-ref';

/** Paths are relative to the tree's root, which is ''. Rows that are no entries have the path of their folder. */
export type TreeRow =
  | TreeEntryRow
  | { type: 'loading'; path: string; depth: number }
  | { type: 'issue'; path: string; depth: number; reason: UnavailableReason | FailureReason }
  | { type: 'more'; path: string; depth: number; loading: boolean };

export interface TreeEntryRow extends FolderEntry {
  type: 'entry';
  path: string;
  ref: FileRef;
  depth: number;
  expanded: boolean;
}

type Compare = (a: FolderEntry, b: FolderEntry) => number;

const collator = new Intl.Collator(undefined, { sensitivity: 'base' });

/** Sorts folders before files. */
export const compareEntries: Compare = (a, b) =>
  Number(b.kind === 'directory') - Number(a.kind === 'directory') || collator.compare(a.name, b.name);

export const compareEntriesHiddenLast: Compare = (a, b) =>
  Number(a.name.startsWith('.')) - Number(b.name.startsWith('.')) || compareEntries(a, b);

/** Returns the path of the folder that holds an entry. Both are relative to the tree's root. */
export const parentDirOf = (path: string) => path.slice(0, Math.max(path.lastIndexOf('/'), 0));

/**
 * A folder as the rows of a tree. Only folders that are open and visible are read and watched, and only while there are
 * listeners. It is remembered which folders are open.
 */
export class TreeController {
  private readonly expanded = new Set<string>();
  /** The functions that end the subscriptions, by the folder's path. */
  private readonly subscriptions = new Map<string, () => void>();
  private readonly listeners = new Set<() => void>();
  /** The sorted entries of each folder. A row stays the same object while nothing about it changes. */
  private readonly levels = new Map<string, { doc: FolderDoc; rows: TreeEntryRow[] }>();
  private latestRows: readonly TreeRow[] = [];
  private isOutdated = true;

  constructor(
    private readonly store: FileStore,
    readonly root: FileRef,
    private readonly compare: Compare = compareEntries,
  ) {}

  isExpanded(path: string) {
    return path === '' || this.expanded.has(path);
  }

  toggle(path: string) {
    if (path === '') return;
    if (!this.expanded.delete(path)) this.expanded.add(path);
    this.follow();
    this.notify();
  }

  /** Folders that were moved are as open as before. */
  followMove(move: Move) {
    const top = trimTrailing(this.root.path, SEPARATORS);
    for (const path of [...this.expanded]) {
      const after = pathAfter(move, this.refFor(path));
      if (after === null || !isBelow(this.root, { ...this.root, path: after })) continue;
      this.expanded.add(after.slice(top.length + 1));
    }
    this.follow();
    this.notify();
  }

  retry(path: string) {
    void this.store.fetch(this.refFor(path), 'dir');
  }

  loadMore(path: string) {
    void this.store.loadMore(this.refFor(path));
  }

  subscribe = (onChange: () => void): (() => void) => {
    const listener = () => onChange();
    this.listeners.add(listener);
    if (this.listeners.size === 1) {
      this.isOutdated = true;
      this.follow();
    }
    return () => {
      if (!this.listeners.delete(listener) || this.listeners.size > 0) return;
      for (const stop of this.subscriptions.values()) stop();
      this.subscriptions.clear();
      // While nobody looks at the tree, it only remembers which folders are open.
      this.levels.clear();
      this.latestRows = [];
      this.isOutdated = true;
    };
  };

  /** Returns the same list until something changes. */
  rows = (): readonly TreeRow[] => {
    if (!this.isOutdated) return this.latestRows;
    this.isOutdated = false;
    const rows: TreeRow[] = [];
    this.addRows(rows, '', 0);
    const before = this.latestRows;
    const isSame = rows.length === before.length && rows.every((row, index) => isSameData(row, before[index]));
    if (!isSame) this.latestRows = rows;
    return this.latestRows;
  };

  private refFor(path: string): FileRef {
    return path === '' ? this.root : { ...this.root, path: joinPath(this.root.path, path) };
  }

  /** Subscribes to the visible folders only: those whose folders are all open, up to the root. */
  private follow() {
    if (this.listeners.size === 0) return;
    const visible = new Set(['']);
    // Sorted, so that each path comes after those of the folders around it.
    for (const path of [...this.expanded].sort()) {
      if (visible.has(parentDirOf(path))) visible.add(path);
    }
    for (const [path, stop] of this.subscriptions) {
      if (visible.has(path)) continue;
      stop();
      this.subscriptions.delete(path);
      this.levels.delete(path);
    }
    for (const path of visible) {
      if (this.subscriptions.has(path)) continue;
      const ref = this.refFor(path);
      this.subscriptions.set(path, this.store.subscribe(ref, this.notify));
      // Read even if it is known, since it wasn't watched meanwhile.
      void this.store.fetch(ref, 'dir');
    }
  }

  private notify = () => {
    this.isOutdated = true;
    for (const listener of [...this.listeners]) listener();
  };

  private addRows(rows: TreeRow[], path: string, depth: number) {
    const { doc, status, failure } = this.store.getSnapshot(this.refFor(path));
    if (doc?.kind !== 'dir') {
      const reason = doc ? (doc.kind === 'unavailable' ? doc.reason : 'not-a-directory') : failure;
      const isLoading = !doc && (status !== 'idle' || !reason);
      rows.push(isLoading || !reason ? { type: 'loading', path, depth } : { type: 'issue', path, depth, reason });
      return;
    }
    const level = this.levelRows(path, depth, doc);
    for (const [index, known] of level.entries()) {
      const expanded = known.kind === 'directory' && this.expanded.has(known.path);
      const row = known.expanded === expanded ? known : { ...known, expanded };
      level[index] = row;
      rows.push(row);
      if (expanded) this.addRows(rows, row.path, depth + 1);
    }
    if (doc.cursor !== null) rows.push({ type: 'more', path, depth, loading: status === 'loadingMore' });
  }

  private levelRows(folder: string, depth: number, doc: FolderDoc): TreeEntryRow[] {
    const known = this.levels.get(folder);
    if (known?.doc === doc) return known.rows;
    const before = new Map(known?.rows.map((row) => [row.name, row]));
    const rows = doc.entries.toSorted(this.compare).map(({ name, kind }): TreeEntryRow => {
      const row = before.get(name);
      if (row?.kind === kind) return row;
      const path = folder === '' ? name : `${folder}/${name}`;
      return { type: 'entry', path, ref: this.refFor(path), name, kind, depth, expanded: false };
    });
    this.levels.set(folder, { doc, rows });
    return rows;
  }
}

const controllers = new Map<string, TreeController>();

/** Returns the same controller for the same folder, so that its folders are still open when the tree is shown again. */
export function treeControllerFor(root: FileRef): TreeController {
  const key = refKey(root);
  const known = controllers.get(key);
  if (known) return known;
  const controller = new TreeController(fileStore(), root, compareEntriesHiddenLast);
  controllers.set(key, controller);
  return controller;
}

export function followMoveInTrees(move: Move) {
  for (const controller of controllers.values()) controller.followMove(move);
}

export function clearTreeControllers() {
  controllers.clear();
}

export const useTreeRows = ({ subscribe, rows }: TreeController) => useSyncExternalStore(subscribe, rows);
