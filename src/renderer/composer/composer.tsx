import { isUIThreadStateCancellable, type UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { useMeantClicks } from '../components/ui/clicks/use-meant-clicks';
import { useQueuedEdits } from '../store/composer/queued-edits';
import { useVornStore } from '../store/session/session-scope';
import { ComposerFrame } from './frame/composer-frame';
import { InputView, type InputViewProps } from './input-view';
import { UsageBanner } from './usage-banner';

type ComposerProps =
  | ({ variant: 'thread' } & ThreadComposerProps)
  | { variant: 'newThread'; tabId: string; workspaceId?: string }
  | { variant: 'home' };

/** Where the user writes the next message, with the attachments, settings and devices for it. */
export function Composer(props: ComposerProps) {
  switch (props.variant) {
    case 'thread':
      return <ThreadComposer {...props} />;
    case 'newThread': {
      const slot = makeComposerKey('newThread', props.tabId);
      return <NewThreadComposer slot={slot} workspaceId={props.workspaceId} size="slim" />;
    }
    case 'home':
      return <NewThreadComposer slot={makeComposerKey('home', null)} />;
  }
}

interface ThreadComposerProps {
  threadId: string;
  /** What the thread's agent does. */
  state: UIThreadState;
  /** The user sees the composer. */
  isActive: boolean;
  isCovered?: boolean;
}

function ThreadComposer({ threadId, state, isActive, isCovered }: ThreadComposerProps) {
  const slot = makeComposerKey('thread', null, threadId);
  const isSubagent = useVornStore((domain) => findThreadById(domain, threadId)?.kind === 'subagent');
  useQueuedEdits(threadId, slot, isActive);
  const clicks = useMeantClicks(isCovered); // the composer may just have taken a prompt's place
  return (
    <div role="none" {...clicks} className="below-toasts flex min-h-0 flex-col">
      <UsageBanner />
      <InputView
        slot={slot}
        threadId={threadId}
        size="slim"
        isActive={isActive}
        isCovered={isCovered}
        isAgentBusy={isUIThreadStateCancellable(state)}
        placeholder={isSubagent ? 'Send follow-up with subagent' : undefined}
      />
      <ComposerFrame threadId={threadId} bgClassName="bg-surface-page" />
    </div>
  );
}

interface NewThreadComposerProps extends Pick<InputViewProps, 'slot' | 'workspaceId' | 'size' | 'animatePlaceholder'> {}

/** A composer whose first message begins a thread. */
export const NewThreadComposer = (input: NewThreadComposerProps) => (
  <div data-draft className="below-toasts relative flex min-h-0 flex-col">
    {/* A tall composer stands in the middle of a page, which has room above it: the banner must not push it down. */}
    <div className={input.size === 'tall' ? 'below-toasts absolute bottom-full' : 'shrink-0'}>
      <UsageBanner />
    </div>
    <InputView {...input} threadId={null} />
    <ComposerFrame bgClassName="bg-surface-page" />
  </div>
);
