import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { Archive } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../components/ui/controls/button';
import { CopyIconButton } from '../components/ui/controls/copy-icon-button';
import { LongText } from '../components/ui/long-text';
import { AttachmentsRow } from '../composer/attachments/attachments-row';
import { useStore } from '../store/app-store';
import { selectUnsentMessages } from '../store/composer/unsent-messages';
import { useStableSelector } from '../store/stable-selector';

/** Takes the composer's place in an archived thread, and shows what was written there and not sent. */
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
    <div className="below-toasts border-line-faint rounded-card border">
      <div className="px-inset flex items-center gap-3 py-3">
        <Archive size={16} className="text-dim shrink-0" />
        <span className="min-w-0 flex-1">
          <span className="text-medium text-highlight block font-medium">This thread is archived</span>
          <span className="text-small text-dim block">Restore it to continue the conversation.</span>
        </span>
        <Button busy={isRestoring} onClick={restore}>
          Restore
        </Button>
      </div>
      <Unsent threadId={threadId} />
    </div>
  );
}

function Unsent({ threadId }: { threadId: string }) {
  const messages = useStore(
    useStableSelector((app) =>
      selectUnsentMessages(app).filter((message) => message.threadId === threadId && !message.isOnItsWay),
    ),
  );
  if (messages.length === 0) return null;
  const text = messages.flatMap((message) => message.text.trim() || []).join('\n\n');
  return (
    <section aria-label="Not sent" className="border-line-faint border-t pb-3">
      <AttachmentsRow slot={makeComposerKey('thread', null, threadId)} />
      {text && (
        <div className="px-inset flex items-start gap-3 pt-3">
          <div className="text-normal text-primary scroll-mask-y scroll-mask-auto max-h-[25vh] min-w-0 flex-1 overflow-y-auto">
            <LongText text={text} />
          </div>
          <CopyIconButton text={text} size="small" className="-mt-1 -mr-1" />
        </div>
      )}
    </section>
  );
}
