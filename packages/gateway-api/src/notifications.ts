import { query } from './api-path';
import type { HttpPort } from './http-port';
import { z } from './z';

export const BatchAckSchema = z
  .object({ count: z.number(), acknowledged_at: z.string().nullable() })
  .transform((wire) => ({ count: wire.count, acknowledgedAt: wire.acknowledged_at }));
type BatchAck = z.infer<typeof BatchAckSchema>;

interface NotificationsQuery {
  afterSeq: number;
  limit: number;
  /** The newest come first when absent. */
  order?: 'asc' | 'desc';
}

/** Returns a page of the user's notifications, not yet parsed: the code that parses the live channel parses these, too. */
function list(http: HttpPort, { afterSeq, limit, order }: NotificationsQuery): Promise<unknown> {
  return http.json('GET', `/api/notifications${query({ after_seq: afterSeq, limit, order })}`);
}

/** Marks the thread's notifications up to and including `upToSeq` as read. */
async function batchAcknowledge(http: HttpPort, upToSeq: number, threadId: string): Promise<BatchAck> {
  const body = { up_to_seq: upToSeq, task_id: threadId };
  return BatchAckSchema.parse(await http.json('POST', '/api/notifications/batch-acknowledge', body));
}

export const notifications = Object.freeze({ batchAcknowledge, list });
