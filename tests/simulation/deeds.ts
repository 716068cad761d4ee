/*
 * Things a person at a window may do, as a weighted list. An entry first looks for something to
 * act on, such as a listed thread or a waiting message, and hands back a function that acts on it,
 * or null if it finds nothing. Targets come from the window's current state and chance from the
 * person's dice. Deeds that write, move or remove numbered messages also tell the letters, which
 * can later check that none is lost, doubled or out of order.
 */
import type { PendingPrompt } from '@vorn/client-core/prompts/pending-prompt';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import type { Dice } from './dice';
import type { Letters } from './letters';
import type { OpenWindow } from './window';

/** A person at an open window. */
export interface Person {
  window: OpenWindow;
  dice: Dice;
  letters: Letters;
  /** Lets some time pass, as between two clicks. */
  pause(): Promise<void>;
}

/**
 * Weights count in relation to each other: in a pick by Dice.pickWeighted, a deed of weight 20
 * comes up five times as often as one of weight 4.
 */
interface Deed {
  weight: number;
  name: string;
  /** Returns what does the deed, or null if there is nothing to do it with. */
  prepare(person: Person): (() => unknown) | null;
}

/** Makes a deed that can be done if `find` finds what it needs. */
const deed = <Thing>(
  weight: number,
  name: string,
  find: (person: Person) => Thing | null | undefined,
  act: (person: Person, thing: Thing) => unknown,
): Deed => ({
  weight,
  name,
  // The dice are rolled here for the target, so a call moves the run's chance on even if the
  // returned function is never called. The target is fixed now, and may have changed by the time
  // the function runs.
  prepare(person) {
    const thing = find(person);
    return thing === null || thing === undefined ? null : () => act(person, thing);
  },
});

const listedThread = ({ window, dice }: Person) => dice.pick(window.threads());
const waitingThread = ({ window, dice }: Person) =>
  dice.pick(window.threads().filter((id) => findThreadById(window.state(), id)?.status === 'suspended'));
const archivedThread = ({ window, dice }: Person) => dice.pick(window.archivedThreads());
const openedThread = ({ window, dice }: Person) => dice.pick(window.opened());
/**
 * Each waiting message has the same chance, so a thread with three of them is chosen three times
 * as often as a thread with one.
 */
const waitingMessage = ({ window, dice }: Person) =>
  dice.pick(window.opened().flatMap((threadId) => window.queueIn(threadId).map((row) => ({ ...row, threadId }))));
const prompt = ({ window, dice }: Person) =>
  dice.pick(window.opened().flatMap((threadId) => window.state().pendingPromptsByThread.get(threadId) ?? []));
/** Answers the question on show. If there are several, it goes on to the next one or back. */
const answer = ({ window, dice }: Person, { threadId, kind }: PendingPrompt) => {
  const { respondToToolApproval, goForwardPromptQuestion, goBackPromptQuestion, respondToConnectIntegration } =
    window.state();
  if (kind === 'integration_connect') return respondToConnectIntegration(threadId, 'cancelled');
  if (kind === 'ask_user') return (dice.hits(0.9) ? goForwardPromptQuestion : goBackPromptQuestion)(threadId, 'Green');
  return dice.hits(0.7)
    ? respondToToolApproval(threadId, 'allow')
    : respondToToolApproval(threadId, 'deny', { cancel: true });
};
const project = ({ window, dice }: Person) => dice.pick([null, ...window.state().projects.map(({ id }) => id)]) ?? null;

/** The first words of messages. Each starts a scenario of the scripted agent. */
const scenarios = [
  ...['look', 'look', 'look', 'rewrite', 'tools', 'approval', 'approvals', 'question', 'questions', 'colleague'],
  ...['connect', 'command', 'error', 'model', 'compact', 'subagent', 'goal', 'timer', 'automation'],
];
/**
 * The text carries the number of letters posted so far, and post gives the letter the same number.
 * So no other letter may be posted in between: after seven letters, 'look 7' must become letter 7.
 */
const newMessage = ({ dice, letters }: Person) => letters.write(dice.pick(scenarios) ?? '');
const noFiles = { files: [], attachments: [], imageBlobs: [] };

export const deeds: readonly Deed[] = [
  deed(4, 'starts a thread', newMessage, (person, text) => {
    const { window, dice, letters } = person;
    const neighbour = dice.hits(0.3) ? listedThread(person) : null;
    const workspaceId = neighbour && window.workspaceOf(neighbour);
    const sending = window.state().createThread({ ...noFiles, prompt: text, modelId: null, workspaceId });
    // The id is read after the call of createThread, which is to show the new thread. post records
    // the letter before it first waits, so the letter counts as under way at once.
    return letters.post({ sender: window, threadId: window.visible() ?? '', queued: false }, sending);
  }),
  deed(20, 'writes', openedThread, (person, threadId) => {
    const { window, letters } = person;
    // Read once, before sending, so that the message and its letter agree on whether the order
    // will be checked.
    const queued = window.isBusy(threadId);
    const message = { ...noFiles, prompt: newMessage(person), queued };
    return letters.post({ sender: window, threadId, queued }, window.state().continueThread(threadId, message));
  }),
  deed(2, 'interrupts the agent', openedThread, ({ window }, threadId) =>
    window.state().sendSteeredMessage(threadId, 'look'),
  ),

  deed(3, 'steers a message', waitingMessage, ({ window, letters }, { threadId, id }) => {
    // Steering breaks the order on purpose, so the thread's order is no longer checked for the
    // rest of the run, even if the call fails.
    letters.rearrange(threadId);
    return window.state().steerQueuedMessage(threadId, id);
  }),
  deed(3, 'moves a message', waitingMessage, ({ window, dice, letters }, { threadId, id }) => {
    letters.rearrange(threadId);
    // The place is that of a message waiting there now, perhaps the same one. If the queue has
    // emptied since, the message's own id is passed.
    return window.state().reorderQueuedMessages(threadId, id, dice.pick(window.queueIn(threadId))?.id ?? id);
  }),
  deed(3, 'edits a message', waitingMessage, async ({ window, dice, letters, pause }, { threadId, id, text }) => {
    letters.rearrange(threadId); // the agent takes other messages first while this one is locked
    if (!(await window.state().lockQueuedMessage(threadId, id))) return;
    await pause();
    // The start of the text must stay, as the letter is found by it: 'look 7, but better' still
    // yields 7.
    if (dice.hits(0.7)) await window.state().editQueuedMessage(threadId, id, `${text}, but better`, []);
    else await window.state().unlockQueuedMessage(threadId, id);
  }),
  deed(2, 'removes a message', waitingMessage, ({ window, letters }, { threadId, id, text }) => {
    // From here on the letter may be missing without counting as lost. If the message is still
    // there once, that is no problem either.
    letters.remove(text);
    return window.state().removeQueuedMessage(threadId, id);
  }),

  deed(14, 'answers the agent', prompt, answer),
  deed(6, 'goes to a thread that waits for an answer', waitingThread, async (person, threadId) => {
    void person.window.open(threadId);
    await person.pause();
    // Read anew, since the prompt may have been answered or replaced during the pause.
    const prompt = person.window.state().pendingPromptsByThread.get(threadId);
    if (prompt) return answer(person, prompt);
  }),
  deed(
    1,
    'withdraws a question',
    ({ window, dice }) => dice.pick([...window.state().outgoingAskByThread.keys()]),
    ({ window }, threadId) => window.state().withdrawAsk(threadId),
  ),
  deed(
    6,
    'answers someone else’s agent',
    ({ window, dice }) => dice.pick(window.state().incomingAsks),
    ({ window, dice }, ask) => {
      const { delegateAsk, surfaceIncomingAsk, respondToAskUser } = window.state();
      if (dice.hits(0.2)) return delegateAsk(ask.promptId);
      surfaceIncomingAsk(ask);
      return respondToAskUser(ask.promptId, 'Hello!');
    },
  ),
  deed(3, 'stops the agent', openedThread, ({ window }, threadId) => window.state().cancelThread(threadId)),

  deed(8, 'opens a thread', listedThread, ({ window }, threadId) => window.open(threadId)),
  deed(3, 'closes a thread', openedThread, ({ window }, threadId) => window.close(threadId)),
  deed(3, 'pages back', openedThread, ({ window }, threadId) => window.state().loadMoreMessages(threadId)),
  deed(
    2,
    'looks at a subagent',
    ({ window, dice }) => dice.pick(window.subagents()),
    async ({ window, pause }, threadId) => {
      await window.state().holdThreadFeed(threadId);
      await pause();
      window.state().releaseThreadFeed(threadId);
    },
  ),

  deed(4, 'renames a thread', listedThread, ({ window, dice }, threadId) =>
    window.state().renameThread(threadId, `Title ${Math.floor(dice.between(0, 100))}`),
  ),
  deed(2, 'archives a thread', listedThread, async ({ window }, threadId) => {
    const { applied } = await window.state().archiveThread(threadId);
    // What closes is decided by applied, not by the picked thread, so an empty list closes
    // nothing.
    applied.forEach(window.close);
  }),
  deed(2, 'restores a thread', archivedThread, ({ window }, threadId) => window.state().restoreThread(threadId)),
  deed(0.5, 'deletes a thread', listedThread, ({ window }, threadId) => window.state().bulkDeleteThreads([threadId])),
  deed(2, 'moves a workspace', listedThread, (person, threadId) =>
    person.window.state().moveWorkspaceToProject(person.window.workspaceOf(threadId), project(person)),
  ),
  deed(1, 'moves a thread', listedThread, (person, threadId) =>
    person.window.state().changeThreadProject(threadId, project(person)),
  ),
  deed(2, 'pins a workspace', listedThread, ({ window, dice }, threadId) =>
    window.state().setWorkspacePinned(window.workspaceOf(threadId), dice.hits(0.6)),
  ),
];
