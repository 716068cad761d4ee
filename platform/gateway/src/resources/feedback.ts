/*
 * Stores what a user thinks of an answer, with one entry per user and event, and lists the entries
 * of a thread. Both routes first look up the thread among the caller's own. Saving neither a
 * rating nor a comment clears the entry.
 */
import { isText } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { Records } from '../server/records';
import type { Threads } from './threads';

type Rating = -1 | 0 | 1;

/** A user's rating of an answer. */
interface Feedback {
  /** The event that holds the answer. */
  event_id: string;
  task_id: string;
  rating: Rating;
  comment: string;
  updated_at: string;
}

const isRating = (value: unknown): value is Rating => value === -1 || value === 0 || value === 1;

export function serveFeedback(gateway: Gateway, threads: Threads) {
  const { http } = gateway;
  const records = new Records<Feedback>(gateway, {
    name: 'feedback',
    id: (feedback) => feedback.event_id,
    missing: ['FEEDBACK_NOT_FOUND', 'There is no feedback on this answer.'],
  });
  records.belongTo(threads.records, (feedback) => feedback.task_id);

  http.on('GET /api/tasks/{id}/feedback', ({ params }, { userId }) => {
    const { id } = threads.records.get(userId, params.id);
    return { feedback: records.list(userId).filter((feedback) => feedback.task_id === id) };
  });

  http.on('PUT /api/tasks/{id}/feedback/{eventId} rating comment', ({ params: { id, eventId }, body }, { userId }) => {
    threads.records.get(userId, id);
    // The event has to be in this thread's own log, so an id from another thread gives 404.
    if (![...threads.feeds.events(id)].some(({ event_id }) => event_id === eventId)) {
      throw new GatewayError(404, 'EVENT_NOT_FOUND', 'This answer no longer exists.');
    }
    const [rating, comment] = [body.need('rating', isRating), body.need('comment', isText)];
    // Zero and an empty comment together mean no feedback. Zero with "Too long" is stored, zero
    // with "" removes the entry, and clearing an answer without an entry does nothing.
    if (rating !== 0 || comment) records.put(userId, { event_id: eventId, task_id: id, rating, comment });
    else if (records.find(userId, eventId)) records.remove(userId, eventId);
  });
}
