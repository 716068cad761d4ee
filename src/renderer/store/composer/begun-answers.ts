import { textsIn } from '@vorn/client-core/prompts/pending-prompt';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';
import type { SessionState, SessionStore } from '../session/session-state';
import { rememberUser } from '../sign-in/same-user';
import { composerWith, writtenIn } from './written';

/**
 * Answers that are not sent when the session ends stand in their threads' composers, until the same user's next session
 * shows the questions again. Returns a function to call at the end of the session.
 */
export function carryAnswersOver(session: SessionStore, { getState, setState }: StoreApi<AppState>): () => void {
  const keep = (threadId: string) => {
    const prompt = session.getState().pendingPromptsByThread.get(threadId);
    const text = textsIn(prompt);
    if (!prompt || !text) return;
    setState((state) => ({
      ...withLeftOverAnswer(state, threadId, text),
      begunPrompts: [...state.begunPrompts, prompt],
    }));
  };

  const takeBack = ({ pendingPromptsByThread, incomingAsks, asksLoaded }: SessionState) => {
    for (const begun of getState().begunPrompts) {
      const { threadId, promptId } = begun;
      const shown = pendingPromptsByThread.get(threadId);
      // Nothing else tells that another person's question was settled meanwhile.
      const isSettled = asksLoaded && 'asker' in begun && !incomingAsks.some((ask) => ask.promptId === promptId);
      if (!isSettled && (shown?.promptId !== promptId || textsIn(shown))) continue;
      const text = textsIn(begun);
      setState((state) => ({
        ...withoutLeftOverAnswer(state, threadId, text),
        begunPrompts: state.begunPrompts.filter((other) => other !== begun),
      }));
      if (isSettled) {
        session.events.emit('answerLeftOver', { threadId, text, asker: begun.asker?.label });
      } else {
        session.setState((state) => ({
          pendingPromptsByThread: new Map(state.pendingPromptsByThread).set(threadId, begun),
        }));
      }
    }
  };
  const stop = session.subscribe(takeBack);

  return () => {
    stop();
    const isSameUser = rememberUser(getState);
    for (const threadId of session.getState().pendingPromptsByThread.keys()) keep(threadId);
    // An answer that is on its way may still be refused.
    session.events.on('promptRestored', ({ threadId }) => {
      if (isSameUser()) keep(threadId);
    });
  };
}

/** Returns the thread's composer with an answer whose question is gone, after its present content. */
export function withLeftOverAnswer(state: AppState, threadId: string, text: string): Partial<AppState> {
  const key = makeComposerKey('thread', null, threadId);
  return composerWith(state, key, [writtenIn(state, key), { text, files: [] }]);
}

/** Returns the composer without such an answer, once its question is back. An answer that was changed since stays. */
export function withoutLeftOverAnswer(state: AppState, threadId: string, answer: string): Partial<AppState> {
  const key = makeComposerKey('thread', null, threadId);
  const { text, files } = writtenIn(state, key);
  if (text !== answer && !text.endsWith(`\n\n${answer}`)) return {};
  return composerWith(state, key, [{ text: text.slice(0, -answer.length).replace(/\n\n$/, ''), files }]);
}
