import { Contained } from '../components/ui/error-boundary';
import { KeptLayer, useLatestActive } from '../components/ui/kept-layers';
import { ConversationView } from '../conversation/conversation-view';

const THREAD_CACHE_LIMIT = 10;

interface MountedThreadsProps {
  /** The thread of the selected tab. */
  threadId: string | null;
  isShown: boolean;
  /** Whether the side panel covers the thread. */
  isCovered: boolean;
}

export function MountedThreads({ threadId, isShown, isCovered }: MountedThreadsProps) {
  const mounted = useLatestActive(threadId, THREAD_CACHE_LIMIT);
  return mounted.toSorted().map((id) => {
    const isActive = isShown && id === threadId;
    return (
      <KeptLayer key={id} isActive={isActive}>
        <Contained>
          <ConversationView threadId={id} isActive={isActive} isCovered={isCovered} />
        </Contained>
      </KeptLayer>
    );
  });
}
