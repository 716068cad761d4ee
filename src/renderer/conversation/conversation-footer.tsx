import type { UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { Composer } from '../composer/composer';
import { useWindowKeys } from '../keys/use-window-keys';
import { useStore } from '../store/app-store';
import { useVornStore } from '../store/session/session-scope';
import { ActivityStatus } from './activity-status';
import { ArchivedNotice } from './archived-notice';
import { PromptView } from './prompts/prompt-view';
import { REST_MS } from './prompts/use-settled-prompt';
import { WaitingOnPerson } from './prompts/waiting-on-person';

interface ConversationFooterProps {
  threadId: string;
  state: UIThreadState;
  /** The user sees the conversation. */
  isActive: boolean;
}

/** Shows what the agent waits for, or else the composer. */
export function ConversationFooter({ threadId, state, isActive }: ConversationFooterProps) {
  const isArchived = useVornStore((domain) => findThreadById(domain, threadId)?.archived ?? false);
  const prompt =
    state.type === 'awaiting_user_input' ? (
      <PromptView prompt={state.prompt} isActive={isActive && !isArchived} />
    ) : state.type === 'awaiting_person' ? (
      <WaitingOnPerson ask={state.ask} isActive={isActive && !isArchived} />
    ) : null;
  const hasComposer = !prompt && !isArchived;
  const card = useRef<HTMLDivElement>(null);
  const focusRequests = useStore((app) => app.chatComposerFocusGeneration);
  // A shortcut that leads to the composer may find a prompt in its place. The prompt takes keys while only the page has
  // the focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a prompt that comes later must not take the focus
  useEffect(() => {
    const isAtHand = !card.current || card.current.contains(document.activeElement);
    if (isActive && !isAtHand) card.current?.closest('main')?.focus({ preventScroll: true });
  }, [focusRequests]);
  const footer = useRef<HTMLDivElement>(null);
  useEnterAfterPrompt(footer, { hasPrompt: prompt !== null, isActive });
  return (
    <div
      ref={footer}
      data-footer
      className={`max-w-conversation mx-auto flex w-[calc(100%-16px)] flex-col gap-2 ${hasComposer ? 'max-h-[calc(100%-5rem)] pb-1' : 'pb-4'}`}
    >
      {prompt && (
        <div ref={card} inert={isArchived} className={isArchived ? 'opacity-50' : ''}>
          {prompt}
        </div>
      )}
      {isArchived && <ArchivedNotice threadId={threadId} />}
      {hasComposer && (
        <>
          <ActivityStatus threadId={threadId} state={state} />
          <Composer variant="thread" threadId={threadId} state={state} isActive={isActive} />
        </>
      )}
    </div>
  );
}

/**
 * Ignores Enter for a moment after a prompt has gone: it may be meant for the prompt, and would send an unfinished
 * draft in the composer, which now has the focus.
 */
function useEnterAfterPrompt(
  footer: RefObject<Element | null>,
  { hasPrompt, isActive }: { hasPrompt: boolean; isActive: boolean },
) {
  const leftAt = useRef(Number.NEGATIVE_INFINITY);
  useLayoutEffect(() => {
    if (!hasPrompt) return;
    return () => {
      leftAt.current = performance.now();
    };
  }, [hasPrompt]);
  useWindowKeys(
    'navigation',
    ({ key, timeStamp }) => {
      if (key !== 'Enter') leftAt.current = Number.NEGATIVE_INFINITY; // another key means that the user is writing
      return timeStamp - leftAt.current < REST_MS && Boolean(footer.current?.contains(document.activeElement));
    },
    { enabled: isActive && !hasPrompt },
  );
}
