import type { GitLogCommit, GitLogPage, GitLogPageResult } from '@vorn/toolbox-protocol/operations/git-log-page';
import type { GitWorkingTree, GitWorkingTreeResult } from '@vorn/toolbox-protocol/operations/git-working-tree';
import { KeyedRefreshGates } from '../store/keyed-refresh-gates';
import { isSameData } from '../store/same-data';
import type { Slice, VornState } from '../store/vorn-store';
import type { GitPort } from './git-port';

/** A working directory on a device. */
export interface GitTarget {
  deviceId: string;
  workdir: string;
}

/** Why there is nothing to show. */
type GitTargetProblem =
  | { kind: 'not-a-repo' }
  | { kind: 'unavailable'; reason: 'offline' | 'unsupported' | 'git-unavailable' }
  | { kind: 'error' };

export type GitTargetStatus = { kind: 'ready'; data: GitWorkingTree } | GitTargetProblem;

type GitLogStatus = { kind: 'ready'; data: GitLog; loadingMore: boolean } | GitTargetProblem;

interface GitLog {
  tips: GitLogPage['tips'];
  /** The commits of all pages so far. */
  commits: GitLogCommit[];
  /** Null on the last page. */
  nextCursor: string | null;
}

export interface GitSlice {
  gitChangesByTarget: ReadonlyMap<string, GitTargetStatus>;
  /** How often the changes were read. A file can have changed though its line in the list is still the same. */
  gitChangesReads: ReadonlyMap<string, number>;
  gitLogByTarget: ReadonlyMap<string, GitLogStatus>;
  /** `auto`: the user didn't ask for it, so it may wait, and is skipped while the device is offline. */
  refreshGitChanges(target: GitTarget, options?: { auto?: boolean }): Promise<void>;
  refreshGitLog(target: GitTarget, options?: { auto?: boolean }): Promise<void>;
  loadMoreGitLog(target: GitTarget): Promise<void>;
  resetGitRuntime(): void;
}

const PAGE_LIMIT = 50;
/** How many commits a device returns at most in one page. */
const MAX_PAGE_LIMIT = 200;
const AUTO_REFRESH_MIN_INTERVAL_MS = 2000;

export const gitTargetKey = ({ deviceId, workdir }: GitTarget) => `${deviceId}\u0000${workdir}`;

export const createGitSlice: Slice<GitSlice> = ({ ports, modules, clock }) => {
  const git = modules.git ? ports.git : undefined;
  const createGates = () => new KeyedRefreshGates({ minIntervalMs: AUTO_REFRESH_MIN_INTERVAL_MS, clock });
  const changesGates = createGates();
  const logGates = createGates();

  return (set, get) => {
    const showChanges = (key: string, status: GitTargetStatus) =>
      set(({ gitChangesByTarget: shown, gitChangesReads: reads }) => ({
        // The same listing again is no change.
        gitChangesByTarget: isSameData(status, shown.get(key)) ? shown : new Map(shown).set(key, status),
        gitChangesReads: status.kind === 'ready' ? new Map(reads).set(key, (reads.get(key) ?? 0) + 1) : reads,
      }));
    const showLog = (key: string, status: GitLogStatus) =>
      set(({ gitLogByTarget }) => ({ gitLogByTarget: new Map(gitLogByTarget).set(key, status) }));

    /** Returns what to show, or null to leave what is there. */
    async function read<Ready extends { kind: 'ready' }>(
      label: string,
      target: GitTarget,
      auto: boolean,
      shown: Ready | GitTargetProblem | undefined,
      readFrom: (git: GitPort) => Promise<Ready | GitTargetProblem>,
    ): Promise<Ready | GitTargetProblem | null> {
      if (!git) return null;
      const { currentDeviceId, devices } = get();
      const device = devices.find(({ deviceId }) => deviceId === target.deviceId);
      if (auto && target.deviceId !== currentDeviceId && !device?.isOnline) {
        if (shown) return null;
        // At a start, the list of devices may come last. Until then, only the device itself can tell.
        if (device) return { kind: 'unavailable', reason: 'offline' };
      }
      try {
        return await readFrom(git);
      } catch (error) {
        const reason = git.classifyFailure(error);
        if (reason !== 'transient') return { kind: 'unavailable', reason };
        ports.onHttpError(label, error);
        return shown?.kind === 'ready' ? null : { kind: 'error' };
      }
    }

    /** Reads all pages that are shown or being loaded, so that people keep their place while the agent works. */
    async function readLog(git: GitPort, target: GitTarget): Promise<GitLogStatus> {
      const { deviceId, workdir: path } = target;
      let status = toLogStatus(await git.logPage(deviceId, { path, limit: PAGE_LIMIT }));
      while (status.kind === 'ready' && status.data.nextCursor !== null) {
        const { commits, nextCursor: cursor } = status.data;
        const shown = selectGitLogForTarget(get(), target);
        if (shown?.kind !== 'ready') break;
        const [newest] = shown.data.commits;
        const newer = commits.findIndex(({ oid }) => oid === newest?.oid);
        const wanted = Math.max(newer, 0) + shown.data.commits.length + (shown.loadingMore ? PAGE_LIMIT : 0);
        if (commits.length >= wanted) break;
        const limit = Math.min(wanted - commits.length, MAX_PAGE_LIMIT);
        const page = await git.logPage(deviceId, { path, limit, cursor });
        if (page.variant !== 'page') break;
        status = { ...status, data: addPage(status.data, page) };
      }
      return status;
    }

    return {
      gitChangesByTarget: new Map(),
      gitChangesReads: new Map(),
      gitLogByTarget: new Map(),

      refreshGitChanges(target, { auto = false } = {}) {
        const key = gitTargetKey(target);
        const refresh = async () => {
          const status = await read('refreshGitChanges', target, auto, get().gitChangesByTarget.get(key), async (git) =>
            toStatus(await git.workingTree(target.deviceId, { path: target.workdir, patchBudgetBytes: 0 })),
          );
          if (status) showChanges(key, status);
        };
        return changesGates.run(key, refresh, { trigger: auto ? 'ambient' : 'explicit' });
      },

      refreshGitLog(target, { auto = false } = {}) {
        const key = gitTargetKey(target);
        const refresh = async () => {
          const status = await read('refreshGitLog', target, auto, get().gitLogByTarget.get(key), (git) =>
            readLog(git, target),
          );
          if (status && !isSameData(status, get().gitLogByTarget.get(key))) showLog(key, status);
        };
        return logGates.run(key, refresh, { trigger: auto ? 'ambient' : 'explicit' });
      },

      async loadMoreGitLog(target) {
        const key = gitTargetKey(target);
        const shown = get().gitLogByTarget.get(key);
        if (!git || shown?.kind !== 'ready' || shown.loadingMore || shown.data.nextCursor === null) return;
        const loading: GitLogStatus = { ...shown, loadingMore: true };
        showLog(key, loading);
        let next: GitLogStatus = shown;
        try {
          const { workdir: path, deviceId } = target;
          const page = await git.logPage(deviceId, { path, limit: PAGE_LIMIT, cursor: shown.data.nextCursor });
          if (page.variant === 'page') {
            next = { ...shown, data: addPage(shown.data, page) };
          } else if (page.variant === 'expired_cursor') {
            await get().refreshGitLog(target);
          }
        } catch (error) {
          ports.onHttpError('loadMoreGitLog', error);
        }
        // A log that was read anew meanwhile has its own next page.
        if (get().gitLogByTarget.get(key) === loading) showLog(key, next);
      },

      resetGitRuntime() {
        changesGates.reset();
        logGates.reset();
      },
    };
  };
};

const addPage = (log: GitLog, { commits, nextCursor }: GitLogPage): GitLog => ({
  ...log,
  commits: [...log.commits, ...commits],
  nextCursor,
});

function toStatus(result: GitWorkingTreeResult): GitTargetStatus {
  if (result.variant === 'working_tree') return { kind: 'ready', data: result };
  return result.variant === 'not_a_repo' ? { kind: 'not-a-repo' } : { kind: 'unavailable', reason: 'git-unavailable' };
}

function toLogStatus(result: GitLogPageResult): GitLogStatus {
  switch (result.variant) {
    case 'page': {
      const { tips, commits, nextCursor } = result;
      return { kind: 'ready', data: { tips, commits, nextCursor }, loadingMore: false };
    }
    case 'not_a_repo':
      return { kind: 'not-a-repo' };
    case 'git_unavailable':
      return { kind: 'unavailable', reason: 'git-unavailable' };
    default:
      return { kind: 'error' };
  }
}

export function selectGitChangesForTarget(state: VornState, target: GitTarget): GitTargetStatus | null {
  return state.gitChangesByTarget.get(gitTargetKey(target)) ?? null;
}

export function selectGitChangesReads(state: VornState, target: GitTarget): number {
  return state.gitChangesReads.get(gitTargetKey(target)) ?? 0;
}

export function selectGitLogForTarget(state: VornState, target: GitTarget): GitLogStatus | null {
  return state.gitLogByTarget.get(gitTargetKey(target)) ?? null;
}

interface GitSummary {
  branch: string | null;
  /** The number of changed files. */
  count: number;
  additions: number;
  deletions: number;
}

const summaries = new WeakMap<GitWorkingTree, GitSummary>();

/** Returns null until the working tree has been read, and the same record for as long as its listing stays the same. */
export function selectGitSummaryForTarget(state: VornState, target: GitTarget): GitSummary | null {
  const status = selectGitChangesForTarget(state, target);
  if (status?.kind !== 'ready') return null;
  const summary = summaries.get(status.data) ?? summarize(status.data);
  summaries.set(status.data, summary);
  return summary;
}

function summarize({ branch, entries }: GitWorkingTree): GitSummary {
  const sum = (count: (entry: GitWorkingTree['entries'][number]) => number | null) =>
    entries.reduce((total, entry) => total + (count(entry) ?? 0), 0);
  return {
    branch,
    count: entries.length,
    additions: sum(({ additions }) => additions),
    deletions: sum(({ deletions }) => deletions),
  };
}
