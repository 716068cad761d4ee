import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { TamselLogo } from '../../brands/tamsel-logo';
import { Composer, NewThreadComposer } from '../../composer/composer';
import { NewChatDraftFill } from './new-chat-draft-fill';

interface NewThreadViewProps {
  tabId: string;
  /** The workspace that the thread will belong to. Without one, the thread begins a new workspace. */
  workspaceId?: string;
}

export const NewThreadView = ({ tabId, workspaceId }: NewThreadViewProps) =>
  workspaceId ? (
    <section className="absolute inset-0 flex flex-col">
      <NewChatDraftFill workspaceId={workspaceId} />
      <div className="max-w-conversation mx-auto flex min-h-0 w-[calc(100%-16px)] flex-col pb-1">
        <Composer variant="newThread" tabId={tabId} workspaceId={workspaceId} />
      </div>
    </section>
  ) : (
    <section className="absolute inset-0 flex flex-col items-center justify-center px-2">
      <TamselLogo size={48} className="mb-8 shrink-0" />
      <div className="flex min-h-0 w-full max-w-160 flex-col">
        <NewThreadComposer slot={makeComposerKey('newThread', tabId)} size="tall" animatePlaceholder />
      </div>
    </section>
  );
