import { type GitTarget, gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { git } from '@vorn/toolbox-protocol/git';
import { useEffect, useState } from 'react';
import { logHttpError } from '../../store/gateway/log-http-error';
import { sessionCache } from '../../store/session/session-cache';
import { NOTES } from '../notes';

const COMMIT_CACHE_LIMIT = 20;

type Answer<Name extends 'diff' | 'commitInfo'> = Awaited<ReturnType<(typeof git)[Name]>>;
type CommitDiff = Extract<Answer<'diff'>, { variant: 'diff' }>;

export type CommitEntry = CommitDiff['entries'][number];

export interface CommitViewData {
  info: Extract<Answer<'commitInfo'>, { variant: 'commit_info' }>['commits'][number];
  /** What the commit changed, compared with its first parent. */
  entries: readonly CommitEntry[];
  truncatedAt: number | null;
}

export type CommitState =
  { kind: 'loading' } | { kind: 'ready'; data: CommitViewData } | { kind: 'note'; text: string };

/** The commits that were read. A commit never changes. */
const commits = sessionCache<CommitState>(COMMIT_CACHE_LIMIT);
const LOADING: CommitState = { kind: 'loading' };

/** Reads a commit. For another one, the component needs another `key`. */
export function useCommit(target: GitTarget, oid: string): CommitState {
  const { deviceId, workdir } = target;
  const key = `${gitTargetKey(target)}\0${oid}`;
  const [commit, setCommit] = useState(() => commits.get(key) ?? LOADING);
  useEffect(() => {
    if (commits.get(key)) return;
    let isWanted = true;
    void readCommit({ deviceId, workdir }, oid).then((read) => {
      if (!isWanted) return;
      if (read.kind === 'ready') commits.set(key, read);
      setCommit(read);
    });
    return () => {
      isWanted = false;
    };
  }, [deviceId, workdir, oid, key]);
  return commit;
}

async function readCommit({ deviceId, workdir: path }: GitTarget, oid: string): Promise<CommitState> {
  try {
    const [diff, infos] = await Promise.all([
      git.diff(deviceId, { path, to: oid }),
      git.commitInfo(deviceId, { path, oids: [oid] }),
    ]);
    if (diff.variant !== 'diff') return note(PROBLEMS[diff.variant]);
    const info = infos.variant === 'commit_info' && infos.commits.find((one) => one.oid === diff.toOid);
    if (!info) return note(NOTES.unreadableCommit);
    return { kind: 'ready', data: { info, entries: diff.entries, truncatedAt: diff.truncatedAt } };
  } catch (error) {
    logHttpError('commit', error);
    return note(NOTES.unreadableCommit);
  }
}

const note = (text: string): CommitState => ({ kind: 'note', text });

const PROBLEMS = {
  unknown_rev: NOTES.missingCommit,
  not_a_repo: NOTES.noRepository,
  git_unavailable: NOTES.noGit,
};
