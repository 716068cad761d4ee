import { type FeedbackItem, type FeedbackRating, threads } from '@vorn/gateway-api/threads';
import { ConfirmedValues } from '../store/confirmed-values';
import { takeTurns } from '../store/take-turns';
import type { Slice } from '../store/vorn-store';
import { joinTexts } from '../text/join-texts';

export type ResponseFeedback = Omit<FeedbackItem, 'eventId'>;

export interface FeedbackSlice {
  /** The user's feedback on the agent's answers, by the event id of the answer. */
  feedbackByEvent: ReadonlyMap<string, ResponseFeedback>;
  hydrateThreadFeedback(threadId: string): Promise<void>;
  /**
   * Returns whether the service has saved it. With the versions on which its writer may have based it, the comment is
   * merged with what has been written elsewhere since.
   */
  setResponseFeedback(
    threadId: string,
    eventId: string,
    patch: { rating?: FeedbackRating; comment?: string },
    known?: readonly string[],
  ): Promise<boolean>;
}

const NO_FEEDBACK: ResponseFeedback = { rating: 0, comment: '' };

export const createFeedbackSlice: Slice<FeedbackSlice> =
  ({ ports, events, modules, clock }) =>
  (set, get) => {
    const edits = new ConfirmedValues<ResponseFeedback>();
    const inTurn = takeTurns(clock);
    const show = (items: Iterable<readonly [string, ResponseFeedback]>) =>
      set(({ feedbackByEvent }) => {
        const next = new Map(feedbackByEvent);
        for (const [eventId, feedback] of items) {
          if (feedback.rating === 0 && feedback.comment === '') next.delete(eventId);
          else next.set(eventId, feedback);
        }
        return { feedbackByEvent: next };
      });

    return {
      feedbackByEvent: new Map(),

      async hydrateThreadFeedback(threadId) {
        if (!modules.feedback) return;
        try {
          const items = await inTurn(() => threads.fetchThreadFeedback(ports.http, threadId));
          show(items.map(({ eventId, ...feedback }) => [eventId, edits.receive(eventId, feedback)]));
        } catch (error) {
          ports.onHttpError('hydrateThreadFeedback', error);
        }
      },

      async setResponseFeedback(threadId, eventId, patch, known) {
        if (!modules.feedback) return false;
        const from = get().feedbackByEvent.get(eventId) ?? NO_FEEDBACK;
        const to = { ...from, ...patch };
        const saved = edits.edit(eventId, {
          from,
          to,
          show: (feedback) => show([[eventId, feedback]]),
          send: () =>
            inTurn(async () => {
              const items = known && (await threads.fetchThreadFeedback(ports.http, threadId));
              const stored = items?.find((item) => item.eventId === eventId) ?? NO_FEEDBACK;
              const next = known ? { ...stored, comment: joinTexts(to.comment, stored.comment, known).trim() } : to;
              const isStored = known && next.comment === stored.comment;
              if (!isStored) await threads.setFeedback(ports.http, threadId, eventId, next);
              return next;
            }),
        });
        if (!known) ports.holdWindowFor?.(saved);
        try {
          await saved;
          return true;
        } catch (error) {
          events.emit('opFailed', { op: 'setResponseFeedback', message: 'Couldn’t save feedback', error });
          return false;
        }
      },
    };
  };
