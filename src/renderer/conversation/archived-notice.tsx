import { Archive } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../components/ui/controls/button';
import { useStore } from '../store/app-store';

/** Takes the composer's place in an archived thread. */
export function ArchivedNotice({ threadId }: { threadId: string }) {
  const [isRestoring, setIsRestoring] = useState(false);
  const restore = async () => {
    setIsRestoring(true);
    await useStore
      .getState()
      .restoreThread(threadId)
      .finally(() => setIsRestoring(false));
  };
  return (
    <div className="below-toasts border-line-faint rounded-card px-inset flex items-center gap-3 border py-3">
      <Archive size={16} className="text-dim shrink-0" />
      <span className="min-w-0 flex-1">
        <span className="text-medium text-highlight block font-medium">This thread is archived</span>
        <span className="text-small text-dim block">Restore it to continue the conversation.</span>
      </span>
      <Button busy={isRestoring} onClick={restore}>
        Restore
      </Button>
    </div>
  );
}
