import { isUIThreadStateCancellable, type UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { type KeyboardEvent, type SyntheticEvent, useEffect, useRef } from 'react';
import { tellIgnored, useSettled } from '../keys/settled';
import { useQueuedEdits } from '../store/composer/queued-edits';
import { useVornStore } from '../store/session/session-scope';
import { SUBAGENT_PLACEHOLDER } from './editor/use-placeholder';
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
  /** The user sees the thread. */
  isActive: boolean;
  /** What the agent waits for. */
  promptId?: string;
  /** Present while a prompt has the composer's place. */
  onReveal?: () => void;
}

function ThreadComposer({ threadId, state, isActive, promptId, onReveal }: ThreadComposerProps) {
  const slot = makeComposerKey('thread', null, threadId);
  const isSubagent = useVornStore((domain) => findThreadById(domain, threadId)?.kind === 'subagent');
  useQueuedEdits(threadId, slot, isActive && !onReveal);
  const { onKeyDownCapture, onClickCapture } = useAfterPrompt(promptId);
  return (
    <div
      role="none"
      data-composer
      onKeyDownCapture={onKeyDownCapture}
      onClickCapture={onClickCapture}
      className="below-toasts flex min-h-0 flex-col"
    >
      <UsageBanner />
      <InputView
        slot={slot}
        threadId={threadId}
        size="slim"
        isActive={isActive}
        promptId={promptId}
        onReveal={onReveal}
        isAgentBusy={isUIThreadStateCancellable(state)}
        placeholder={isSubagent ? SUBAGENT_PLACEHOLDER : undefined}
      />
      <ComposerFrame threadId={threadId} bgClassName="bg-surface-page" />
    </div>
  );
}

/** Ignores Enter and clicks that may have been meant for a prompt which has just gone. */
function useAfterPrompt(promptId: string | undefined) {
  const isSettled = useSettled(promptId);
  const hadPrompt = useRef(false);
  useEffect(() => {
    hadPrompt.current ||= promptId !== undefined;
  }, [promptId]);
  const dropEarly = (press: SyntheticEvent) => {
    if (promptId !== undefined || !hadPrompt.current || isSettled(press.nativeEvent)) return;
    press.preventDefault();
    press.stopPropagation();
    tellIgnored(press.nativeEvent, 'it may be meant for what was there before');
  };
  return {
    onClickCapture: dropEarly,
    onKeyDownCapture: (press: KeyboardEvent) => press.key === 'Enter' && !press.shiftKey && dropEarly(press),
  };
}

interface NewThreadComposerProps extends Pick<InputViewProps, 'slot' | 'workspaceId' | 'size' | 'animatePlaceholder'> {}

/** A composer whose first message begins a thread. */
export const NewThreadComposer = (input: NewThreadComposerProps) => (
  // A tall composer stands in the middle of a page. Toasts have room below it, and the banner above it: neither moves.
  <div data-composer className={`${input.size === 'tall' ? '' : 'below-toasts'} relative flex min-h-0 flex-col`}>
    <div className={input.size === 'tall' ? 'absolute bottom-full' : 'shrink-0'}>
      <UsageBanner />
    </div>
    <InputView {...input} threadId={null} />
    <ComposerFrame bgClassName="bg-surface-page" />
  </div>
);
