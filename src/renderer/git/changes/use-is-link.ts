import type { GitTarget } from '@vorn/client-core/devices/git-slice';
import { fsStat } from '@vorn/toolbox-protocol/files';
import { useState } from 'react';
import { useAtEachListing } from './use-at-each-listing';

/** Returns whether a file is a symbolic link, of which git stores only the target. Null until it is known. */
export function useIsLink(target: GitTarget, path: string): boolean | null {
  const [isLink, setIsLink] = useState<boolean | null>(null);
  useAtEachListing(target, path, async (isOver) => {
    // A file that can't be looked at counts as no link. It can't be read either, and that shows.
    const found = await fsStat(target.deviceId, { path }).catch(() => null);
    if (!isOver()) setIsLink(found?.variant === 'stat' && found.isSymlink);
  });
  return isLink;
}
