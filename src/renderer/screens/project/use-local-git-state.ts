import { git } from '@vorn/toolbox-protocol/git';
import { useEffect, useState } from 'react';
import { detectGit, watchGitHead } from '../../store/devices/local-repository';
import { useVornStore } from '../../store/session/session-scope';

type GitState = Extract<Awaited<ReturnType<typeof git.state>>, { variant: 'state' }>;

/**
 * Returns the state of the repository that holds a folder of this machine, and keeps it current. Null for folders of
 * other devices.
 */
export function useGitState(deviceId: string, workdir: string): GitState | null {
  const isHere = useVornStore((state) => state.currentDeviceId === deviceId);
  const [known, setKnown] = useState<{ workdir: string; state: GitState | null } | null>(null);
  useEffect(() => {
    if (!isHere || !workdir) return;
    return followGitState(deviceId, workdir, (state) => setKnown({ workdir, state }));
  }, [isHere, deviceId, workdir]);
  return isHere && known?.workdir === workdir ? known.state : null;
}

/** Reads the state now and whenever another branch is checked out. Returns a function that ends this. */
function followGitState(deviceId: string, workdir: string, onState: (state: GitState | null) => void) {
  let latestRead = 0;
  let headPath: string | null = null;
  let stopWatching = () => {};

  async function read() {
    const id = ++latestRead;
    const found = await detectGit(workdir).catch(() => null);
    if (id !== latestRead) return;
    watch(found?.isRepo ? found.headPath : null);
    // Reads only after the watch has begun, so that no change is missed.
    const state = await git.state(deviceId, { path: workdir }).catch(() => null);
    if (id === latestRead) onState(state?.variant === 'state' ? state : null);
  }

  function watch(path: string | null) {
    if (path === headPath) return;
    stopWatching();
    headPath = path;
    stopWatching = path === null ? () => {} : watchGitHead(path, () => void read());
  }

  void read();
  return () => {
    latestRead = -1;
    stopWatching();
  };
}
