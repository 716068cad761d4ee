import type { GitTarget } from '@vorn/client-core/devices/git-slice';
import { fsStat } from '@vorn/toolbox-protocol/files';
import { useState } from 'react';
import { useAtEachListing } from './use-at-each-listing';

/** Whether git keeps only where the file leads to. Null until it is known. */
export function useIsLink(target: GitTarget, path: string): boolean | null {
  const [isLink, setIsLink] = useState<boolean | null>(null);
  useAtEachListing(target, path, async (isOver) => {
    // A file that can't be looked at can't be read either, which says so.
    const found = await fsStat(target.deviceId, { path }).catch(() => null);
    if (!isOver()) setIsLink(found?.variant === 'stat' && found.isSymlink);
  });
  return isLink;
}
