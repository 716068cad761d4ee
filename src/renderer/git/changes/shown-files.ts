import {
  type GitTarget,
  gitTargetKey,
  selectGitChangesForTarget,
  selectGitChangesReads,
} from '@vorn/client-core/devices/git-slice';
import { areSame } from '@vorn/client-core/store/are-same';
import { isSameData } from '@vorn/client-core/store/same-data';
import { joinPath } from '@vorn/gateway-api/paths';
import type { GitWorkingTree } from '@vorn/toolbox-protocol/operations/git-working-tree';
import { useLayoutEffect, useMemo } from 'react';
import { useStore } from '../../store/app-store';
import { getSession } from '../../store/files/editing/editor-sessions';
import { sessionCache } from '../../store/session/session-cache';
import { useVornStore } from '../../store/session/session-scope';
import { fileTabKey } from '../../store/side-panel/side-panel-slice';

export type Change = GitWorkingTree['entries'][number];

export interface ShownFile {
  path: string;
  change: Change;
  isOpen: boolean;
  isUnsaved: boolean;
}

interface ShownList {
  root: string;
  changes: readonly Change[];
}

const LISTS_LIMIT = 100;

/** The list last shown for each target, with which the target's next view begins. */
const lists = sessionCache<ShownList>(LISTS_LIMIT);

/** Returns the key of a file in the record of open diffs. */
export const openFileKey = (root: string, path: string) => `${root}\0${path}`;

/** Returns the changed files, and all others with unsaved edits. Null before the first listing. */
export function useShownFiles(target: GitTarget): { root: string; files: readonly ShownFile[] } | null {
  const key = gitTargetKey(target);
  const listing = useVornStore((state) => selectGitChangesForTarget(state, target));
  const reads = useVornStore((state) => selectGitChangesReads(state, target));
  const open = useStore((state) => state.gitOpenDiffsByTarget[key]);
  const unsaved = useStore((state) => state.unsavedFileKeys);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a saved file leaves only with the next listing
  const list = useMemo(() => {
    const before = lists.get(key);
    const data = listing?.kind === 'ready' ? listing.data : null;
    const root = data?.root ?? before?.root;
    if (root === undefined) return null;
    const known = before?.root === root ? before.changes : [];
    const changes = keepEdited(known, data?.entries, ({ path }) => isBeingEdited(target, joinPath(root, path)));
    return before?.root === root && areSame(known, changes) ? before : { root, changes };
  }, [key, listing, reads]);
  useLayoutEffect(() => void (list && lists.set(key, list)), [key, list]);

  return useMemo(() => {
    if (!list) return null;
    const { root, changes } = list;
    const files = changes.map((change) => {
      const isOpen = open !== undefined && Object.hasOwn(open, openFileKey(root, change.path));
      const isUnsaved = Object.hasOwn(unsaved, fileTabKey(target.deviceId, joinPath(root, change.path)));
      return shownFile(change, isOpen, isUnsaved);
    });
    return { root, files };
  }, [list, open, unsaved, target]);
}

const latest = new WeakMap<Change, ShownFile>();

/** Returns the same record as before unless something has changed, since there may be thousands. */
function shownFile(change: Change, isOpen: boolean, isUnsaved: boolean): ShownFile {
  const known = latest.get(change);
  if (known?.isOpen === isOpen && known.isUnsaved === isUnsaved) return known;
  const file = { path: change.path, change, isOpen, isUnsaved };
  latest.set(change, file);
  return file;
}

/** Whether the loss of the file's row would take unsaved text or the caret with it. */
function isBeingEdited({ deviceId }: GitTarget, path: string): boolean {
  const session = getSession(fileTabKey(deviceId, path));
  return session !== null && (session.getSnapshot().saveState !== 'synced' || isFocused(path));
}

/** Whether the caret is in the file's diff. All that was typed there may be saved already. */
function isFocused(path: string): boolean {
  const { activeElement } = document;
  const file = activeElement?.closest<HTMLElement>('[data-changed-file]')?.dataset.changedFile;
  return file !== undefined && path.endsWith(`/${file}`) && !activeElement?.matches('button');
}

/**
 * Returns the listed changes, and between them, in their old places, the files that are still being edited. `listed` is
 * undefined while there is no listing. Changes that are the same stay the same objects.
 */
function keepEdited(
  before: readonly Change[],
  listed: readonly Change[] | undefined,
  isEdited: (change: Change) => boolean,
): readonly Change[] {
  if (!listed) return before.filter(isEdited);
  const known = new Map(before.map((change) => [change.path, change]));
  const paths = new Set(listed.map(({ path }) => path));
  const keptBefore = new Map<string, Change[]>();
  let kept: Change[] = [];
  for (const change of before) {
    if (paths.has(change.path)) {
      keptBefore.set(change.path, kept);
      kept = [];
    } else if (isEdited(change)) kept.push(asUnchanged(change));
  }
  const shown = listed.flatMap((change) => {
    const same = known.get(change.path);
    return [...(keptBefore.get(change.path) ?? []), same && isSameData(same, change) ? same : change];
  });
  return [...shown, ...kept];
}

/** Returns the change of a file that is the same on disk and at HEAD. */
function asUnchanged(change: Change): Change {
  const now: Change = {
    ...change,
    ...{ staged: null, unstaged: 'modified', origPath: null, additions: null, deletions: null },
  };
  return isSameData(now, change) ? change : now;
}
