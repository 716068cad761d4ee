/*
 * Shows a repository in layers, each read only when it is needed: Repository reads the state and
 * the newest commits, Changes the list of changed files once its Fold opens, and Patch the text of
 * one file once that file's Fold opens. Each reading asks the device anew by folder path, so
 * things may have changed between two of them, and the inner layers have messages for that.
 */
import type { VDevice } from '@vorn/gateway-api/devices';
import { displayStatus, git } from '@vorn/toolbox-protocol/git';
import type { GitStateResult } from '@vorn/toolbox-protocol/git-results';
import { type ReactNode, useCallback, useState } from 'react';
import { readable } from './file-names';
import { FromDevice } from './from-device';

const NEWEST_COMMITS = 20;
/**
 * The list ends here, with a line that says so: of 250 changes 200 are drawn.
 */
const MOST_CHANGES = 200;

interface Place {
  device: VDevice;
  /** A folder. */
  path: string;
}

/** The branch, newest commits and changes of the repository in which a folder lies. */
export function Repository({ device, path }: Place) {
  const { deviceId } = device;
  // One read for both answers, so that they appear together. FromDevice compares it by identity,
  // so it may change only with the device or the folder.
  const read = useCallback(
    () => Promise.all([git.state(deviceId, { path }), git.logPage(deviceId, { path, limit: NEWEST_COMMITS })]),
    [deviceId, path],
  );
  return (
    <FromDevice device={device} read={read}>
      {([state, log]) => {
        if (state.variant === 'not_a_repo') return <p className="text-muted p-3">This folder is in no repository.</p>;
        if (state.variant === 'git_unavailable') {
          return <p className="text-muted p-3">To see repositories, install Git on this device.</p>;
        }
        return (
          <section aria-label="Repository" className="flex flex-col gap-3 p-3">
            <h2 className="text-highlight font-medium break-all">{headText(state)}</h2>
            <Fold
              title={`${state.stagedCount} staged, ${state.unstagedCount} unstaged and ${state.untrackedCount} new files`}
            >
              <Changes device={device} path={path} />
            </Fold>
            {log.variant === 'page' && (
              <ol aria-label="Newest commits">
                {log.commits.map(({ oid, subject, authorName, committedAt }) => (
                  <li key={oid} className="flex gap-2">
                    <code>{oid.slice(0, 7)}</code>
                    <span className="text-primary grow truncate">{subject}</span>
                    <span className="text-faint shrink-0">
                      {authorName}, {new Date(committedAt).toLocaleDateString()}
                    </span>
                  </li>
                ))}
              </ol>
            )}
          </section>
        );
      }}
    </FromDevice>
  );
}

function headText({ branch, headOid, upstream, inProgress }: Extract<GitStateResult, { variant: 'state' }>) {
  // With branch main, nothing in progress and an upstream origin/main with ahead 2 and behind
  // null, the result is: main (2 ahead, ? behind origin/main). Without a branch, the first 7
  // digits of headOid stand in for it.
  const head = branch ?? `No branch, at ${headOid?.slice(0, 7)}`;
  // A count of 0 is shown as 0 and only a missing one as a question mark, hence ?? and not ||.
  const distance = upstream && ` (${upstream.ahead ?? '?'} ahead, ${upstream.behind ?? '?'} behind ${upstream.name})`;
  return [head, distance, inProgress && `, ${inProgress.replace('_', ' ')} in progress`].filter(Boolean).join('');
}

/** What it holds is there, and read, only while it is open. */
function Fold({ title, children }: { title: string; children: ReactNode }) {
  // Closing unmounts the children and opening mounts them again, so each opening reads the present
  // state from the device.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <details onToggle={(event) => setIsOpen(event.currentTarget.open)}>
      <summary className="break-all">{title}</summary>
      {isOpen && children}
    </details>
  );
}

function Changes({ device, path }: Place) {
  const { deviceId } = device;
  // The patch budget is 0 bytes, as only status and name are listed here; Patch reads the text of
  // its own file.
  const read = useCallback(() => git.workingTree(deviceId, { path, patchBudgetBytes: 0 }), [deviceId, path]);
  return (
    <FromDevice device={device} read={read}>
      {(tree) => {
        if (tree.variant !== 'working_tree')
          return <p className="text-muted">This folder is in no repository any more.</p>;
        return (
          <ul aria-label="Changes" className="pl-3">
            {tree.entries.slice(0, MOST_CHANGES).map(({ path: file, origPath, staged, unstaged }) => (
              <li key={file}>
                <Fold title={`${displayStatus(staged, unstaged)} ${readable(file)}`}>
                  <Patch device={device} path={path} file={file} origin={origPath} />
                </Fold>
              </li>
            ))}
            {tree.entries.length > MOST_CHANGES && <li>Only the first {MOST_CHANGES} are shown.</li>}
          </ul>
        );
      }}
    </FromDevice>
  );
}

function Patch({ device, path, file, origin }: Place & { file: string; origin: string | null }) {
  const { deviceId } = device;
  // A moved file is asked for by both paths, since Git limited to the new one alone would take it
  // for a new file. The list is built inside, as a fresh array among the dependencies would change
  // read at each render.
  const read = useCallback(
    () => git.workingTree(deviceId, { path, paths: origin === null ? [file] : [file, origin] }),
    [deviceId, path, file, origin],
  );
  return (
    <FromDevice device={device} read={read}>
      {(tree) => {
        // The answer may hold more than one entry, so the right one is picked by its path. Null
        // and undefined both lead to the message below.
        const change = tree.variant === 'working_tree' ? tree.entries.find((entry) => entry.path === file) : null;
        if (!change) return <p className="text-muted">It has not changed any more.</p>;
        if (change.patch === null) {
          return (
            <p className="text-muted">
              {change.patchOmitted ? 'Too much has changed to be shown.' : 'No text has changed.'}
            </p>
          );
        }
        return (
          <pre className="rounded-large bg-popover-bg text-small overflow-x-auto p-2 font-mono">{change.patch}</pre>
        );
      }}
    </FromDevice>
  );
}
