import { useState } from 'react';
import { Thread } from '../workbench/thread';

/** Going back to one of the latest is instant: it keeps its place and all that is loaded. */
const THREAD_CACHE_LIMIT = 10;

interface MountedThreadsProps {
  /** The one of the selected tab. */
  threadId: string | null;
  isShown: boolean;
  /** The side panel lies over it. */
  isCovered: boolean;
}

export function MountedThreads({ threadId, isShown, isCovered }: MountedThreadsProps) {
  /** The latest first. */
  const [mounted, setMounted] = useState<readonly string[]>([]);
  if (threadId !== null && threadId !== mounted[0]) {
    setMounted([threadId, ...mounted.filter((id) => id !== threadId)].slice(0, THREAD_CACHE_LIMIT));
  }
  // Elements that move within the page lose their place in the text, so these never do.
  return mounted.toSorted().map((id) => {
    const isActive = isShown && id === threadId;
    return (
      <div
        key={id}
        inert={!isActive}
        aria-hidden={!isActive}
        className={`absolute inset-0 ${isActive ? '' : 'pointer-events-none [content-visibility:hidden]'}`}
      >
        <Thread threadId={id} isActive={isActive} isCovered={isCovered} />
      </div>
    );
  });
}
