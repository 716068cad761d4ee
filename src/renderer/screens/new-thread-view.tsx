import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { useStore } from '../store/app-store';
import { Composer } from '../workbench/composer';

interface NewThreadViewProps {
  tabId: string;
  /** The one that the thread will belong to; else it founds one. */
  workspaceId?: string;
}

export function NewThreadView({ tabId, workspaceId }: NewThreadViewProps) {
  const slot = makeComposerKey('newThread', tabId);
  return (
    <section className="absolute inset-0 flex flex-col gap-2 p-4">
      <p className="grow">Write a message to start a thread.</p>
      <div className="below-toasts">
        <Composer
          slot={slot}
          isActive
          onSend={(prompt) => useStore.getState().createThread(prompt, slot, workspaceId)}
        />
      </div>
    </section>
  );
}
