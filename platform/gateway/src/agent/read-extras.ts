/*
 * Tells in a single message what the to-dos and threads attached to a user's message say.
 */
import type { Message } from '../resources/messages';
import type { Conversation } from './conversation';

/** Reads the to-dos and threads that are attached to a message, and writes what they contain. */
export async function readExtras(conversation: Conversation, { extra_todo_ids = [], extra_task_ids = [] }: Message) {
  const { userId, briefings, threads } = conversation.place;
  // To-dos come first, then threads. Ids that lead to nothing among this user's records are
  // skipped without a word.
  const found = [
    ...briefings
      .todosOf(userId)
      .filter(({ id }) => extra_todo_ids.includes(id))
      .map(({ text, detail }) =>
        detail
          ? `I have read your task “${text}” and its note:\n\n${quote(detail)}`
          : `I have read your task “${text}”.`,
      ),
    ...extra_task_ids.flatMap((id) => {
      const thread = threads.records.find(userId, id);
      return thread ? [`I have read the thread “${thread.title ?? thread.prompt}”.`] : [];
    }),
  ];
  // Without this check, a message with no extras would get an empty reply.
  if (found.length > 0) await conversation.say(found.join('\n\n'));
}

const quote = (text: string) => text.replace(/^/gm, '> ');
