import { type GitTarget, selectGitChangesReads } from '@vorn/client-core/devices/git-slice';
import { shareNextRun } from '@vorn/client-core/store/take-turns';
import { systemClock } from '@vorn/gateway-api/clock';
import { useEffect, useEffectEvent } from 'react';
import { useSessionStore } from '../../store/session/session-scope';

/**
 * Reads something about a subject at once, and again each time that the target's changes were read, since it may have
 * changed, too. `isOver` returns true once the result isn't needed any more.
 */
export function useAtEachListing(
  target: GitTarget,
  subject: string,
  read: (isOver: () => boolean) => Promise<unknown>,
) {
  const { subscribe } = useSessionStore();
  const begin = useEffectEvent(read);
  // biome-ignore lint/correctness/useExhaustiveDependencies: reads again for each subject
  useEffect(() => {
    let isOver = false;
    // A slow device is not asked again before it has answered.
    const readNext = shareNextRun(systemClock, async () => {
      if (!isOver) await begin(() => isOver);
    });
    void readNext();
    const stop = subscribe((state, before) => {
      if (selectGitChangesReads(state, target) !== selectGitChangesReads(before, target)) void readNext();
    });
    return () => {
      isOver = true;
      stop();
    };
  }, [target, subject, subscribe]);
}
