import { promptOf, type UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { useMeantClicks, WHEN_SEEN } from '../components/ui/clicks/use-meant-clicks';
import { Composer } from '../composer/composer';
import { isNothingFocused } from '../keys/focused';
import { useWindowKeys } from '../keys/use-window-keys';
import { useStore } from '../store/app-store';
import { useVornStore } from '../store/session/session-scope';
import { ActivityStatus } from './activity-status';
import { ArchivedNotice } from './archived-notice';
import { PromptView } from './prompts/prompt-view';
import { UnseenPrompt, useUnseenPrompt } from './prompts/unseen-prompt';
import { REST_MS } from './prompts/use-settled-prompt';
import { WaitingOnPerson } from './prompts/waiting-on-person';

interface ConversationFooterProps {
  threadId: string;
  state: UIThreadState;
  /** The user sees the conversation. */
  isActive: boolean;
}

/** Hides the composer behind a prompt, but for its text field, which can still have the focus. */
const COVERED = 'pointer-events-none invisible absolute inset-x-0 bottom-0 opacity-0 [&_textarea]:visible';

/** Shows what the agent waits for, or else the composer. */
export function ConversationFooter({ threadId, state, isActive }: ConversationFooterProps) {
  const isArchived = useVornStore((domain) => findThreadById(domain, threadId)?.archived ?? false);
  const prompt =
    state.type === 'awaiting_user_input' ? (
      <PromptView prompt={state.prompt} isActive={isActive && !isArchived} />
    ) : state.type === 'awaiting_person' ? (
      <WaitingOnPerson ask={state.ask} isActive={isActive && !isArchived} />
    ) : null;
  const asked = promptOf(state);
  const promptInView = isActive ? asked?.promptId : undefined;
  const { onClickCapture } = useMeantClicks(promptInView, WHEN_SEEN);
  const hasPrompt = prompt !== null;
  const hasComposer = !hasPrompt && !isArchived;
  const slot = makeComposerKey('thread', null, threadId);
  const { isUnseen, promptProps } = useUnseenPrompt({
    slot,
    promptId: asked?.promptId,
    isActive: isActive && !isArchived,
  });
  const footer = useRef<HTMLDivElement>(null);
  const focusRequests = useStore((app) => app.chatComposerFocusGeneration);
  // A shortcut that leads to the composer may find a prompt in its place. The prompt takes keys while only the page has
  // the focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a prompt that comes later must not take the focus
  useEffect(() => {
    const isAtHand = footer.current?.contains(document.activeElement);
    if (isActive && hasPrompt && !isAtHand) footer.current?.closest('main')?.focus({ preventScroll: true });
  }, [focusRequests]);
  useFocusElsewhere(footer, asked?.promptId, focusRequests);
  useEnterAfterPrompt(footer, { hasPrompt: hasPrompt && !isUnseen, isActive: isActive && !hasPrompt });
  return (
    <div
      ref={footer}
      data-draft
      className={`max-w-conversation relative mx-auto flex w-[calc(100%-16px)] flex-col gap-2 ${hasComposer ? 'max-h-[calc(100%-6.5rem)] pb-1' : 'pb-4'}`}
    >
      {!isArchived && (
        <ActivityStatus threadId={threadId} state={state} promptInView={promptInView} isUnseen={isUnseen} />
      )}
      {(hasComposer || isUnseen) && (
        <div className={`flex min-h-0 flex-col ${isUnseen ? COVERED : ''}`}>
          <Composer variant="thread" threadId={threadId} state={state} isActive={isActive} isCovered={isUnseen} />
        </div>
      )}
      {prompt && (
        <div
          inert={isArchived}
          className={isArchived ? 'opacity-50' : ''}
          {...promptProps}
          onClickCapture={onClickCapture}
        >
          <UnseenPrompt value={isUnseen}>{prompt}</UnseenPrompt>
        </div>
      )}
      {isArchived && <ArchivedNotice threadId={threadId} />}
    </div>
  );
}

/**
 * Leaves the focus where the user works with keys while a prompt comes or goes by itself. The composer or a question would
 * take it, and the next Enter would send what is written there.
 */
function useFocusElsewhere(footer: RefObject<Element | null>, promptId: string | undefined, focusRequests: number) {
  const last = useRef({ promptId, focusRequests });
  const inUse = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const isByItself = last.current.promptId !== promptId && last.current.focusRequests === focusRequests;
    last.current = { promptId, focusRequests };
    const focused = document.querySelector<HTMLElement>(':focus-visible');
    const isElsewhere = !isNothingFocused() && !footer.current?.contains(focused);
    inUse.current = isByItself && isElsewhere ? focused : null;
  }, [footer, promptId, focusRequests]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs after the effects of what has come up
  useEffect(() => inUse.current?.focus({ preventScroll: true }), [promptId]);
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
    { enabled: isActive },
  );
}
