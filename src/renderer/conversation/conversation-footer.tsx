import { promptOf, type UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { Composer } from '../composer/composer';
import { isBare, isField } from '../keys/focused';
import { useStore } from '../store/app-store';
import { useVornStore } from '../store/session/session-scope';
import { ArchivedNotice } from './archived-notice';
import { PromptView } from './prompts/prompt-view';
import { TextBelow, useTextBelow } from './prompts/use-text-below';
import { WaitingOnPerson } from './prompts/waiting-on-person';
import { ActivityStatus } from './screen-reader-status';

interface ConversationFooterProps {
  threadId: string;
  state: UIThreadState;
  /** The user sees the conversation. */
  isActive: boolean;
}

/** In a low window, the prompt scrolls before the text below it does, but keeps room to say how to answer. */
const ABOVE_TEXT = 'flex min-h-[calc-size(max-content,min(size,9rem))] shrink-999 flex-col';

/** Shows what the agent waits for, or else the composer. Both show while somebody writes. */
export function ConversationFooter({ threadId, state, isActive }: ConversationFooterProps) {
  const isArchived = useVornStore((domain) => findThreadById(domain, threadId)?.archived ?? false);
  const hearsKeys = isActive && !isArchived;
  const promptId = promptOf(state)?.promptId;
  const hasPrompt = promptId !== undefined;
  const footer = useRef<HTMLDivElement>(null);
  const { below, fieldProps } = useTextBelow(footer, promptId, hearsKeys);
  const hasComposer = !isArchived && (!hasPrompt || below.isOpen);

  const focusPage = () => {
    const note = footer.current?.querySelector<HTMLElement>('[role=note]'); // from there, Tab leads into the prompt
    (note ?? footer.current?.closest('main'))?.focus({ preventScroll: true });
  };
  const focusRequests = useStore((app) => app.chatComposerFocusGeneration);
  // A shortcut that leads to the composer may find a prompt in its place. The prompt takes keys while only the page has
  // the focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a prompt that comes later must not take the focus
  useEffect(() => {
    const isAtHand = footer.current?.contains(document.activeElement);
    if (isActive && hasPrompt && !isAtHand) focusPage();
  }, [focusRequests]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the page never changes
  useLayoutEffect(() => {
    const composer = footer.current?.querySelector('[data-composer]');
    if (!hasComposer && composer?.contains(document.activeElement)) focusPage();
  }, [hasComposer]);

  const leaveText = (press: KeyboardEvent) => {
    const { key, target, currentTarget } = press;
    const isInText = isField(target) && currentTarget.contains(target as Element); // and not in a dialog of the composer
    if (!hasPrompt || press.defaultPrevented || !isInText || !isBare(press) || !/^(Tab|Escape)$/.test(key)) return;
    press.preventDefault();
    focusPage();
  };

  return (
    <div
      ref={footer}
      role="none"
      {...fieldProps}
      className={`max-w-conversation relative mx-auto flex w-[calc(100%-16px)] flex-col gap-2 ${below.isOpen ? 'max-h-[calc(100%-0.5rem)] pb-1' : hasComposer ? 'max-h-[calc(100%-6.5rem)] pb-1' : 'pb-4'}`}
    >
      {!isArchived && <ActivityStatus threadId={threadId} state={state} hasTextBelow={below.isOpen} />}
      {hasPrompt && (
        <div inert={isArchived} className={isArchived ? 'opacity-50' : below.isOpen ? ABOVE_TEXT : ''}>
          <TextBelow value={below}>
            {state.type === 'awaiting_user_input' && <PromptView prompt={state.prompt} isActive={hearsKeys} />}
            {state.type === 'awaiting_person' && (
              <WaitingOnPerson key={promptId} ask={state.ask} isActive={hearsKeys} />
            )}
          </TextBelow>
        </div>
      )}
      {!isArchived && (
        <div role="none" onKeyDown={leaveText} className={hasComposer ? 'flex min-h-0 flex-col' : 'hidden'}>
          <Composer
            variant="thread"
            threadId={threadId}
            state={state}
            isActive={isActive}
            promptId={promptId}
            onReveal={hasComposer ? undefined : below.open}
          />
        </div>
      )}
      {isArchived && <ArchivedNotice threadId={threadId} />}
    </div>
  );
}
