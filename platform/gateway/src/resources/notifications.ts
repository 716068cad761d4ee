/*
 * Lets a user page through their stored events, follow them over a socket, and acknowledge those
 * of one thread. Acknowledging revises the stored events and publishes a frame for each on the
 * user's channel, which is the channel that sockets join here. The same function backs the HTTP
 * route and is returned, so other code can acknowledge without a request.
 */
import { isNumber, isUuid } from '../server/fields';
import type { Gateway } from '../server/gateway';

/** Serves the notifications: events that users should hear of while they look elsewhere. */
export function serveNotifications({ http, sockets, users, clock }: Gateway) {
  /** Marks the notifications of a thread as read. */
  function acknowledge(userId: string, threadId: string, upToSeq: number) {
    const acknowledged_at = clock.timestamp();
    // The inner `acknowledged_at` is the event's own and hides the new time above. `upToSeq` is
    // inclusive: with 7, event 7 is marked and event 8 stays unread.
    const unread = [...users.events(userId)].filter(
      ({ seq, payload, acknowledged_at }) =>
        !acknowledged_at && seq <= upToSeq && 'task_id' in payload && payload.task_id === threadId,
    );
    for (const event of unread) {
      users.revise(userId, { ...event, acknowledged_at });
      const frame = { type: 'notification.acknowledged', durable: false, event_id: event.event_id, acknowledged_at };
      users.channel(userId).publish(frame);
    }
    // When nothing matched, the time is null although one was taken above.
    return { count: unread.length, acknowledged_at: unread.length > 0 ? acknowledged_at : null };
  }

  sockets.on('/ws/notifications', (socket, { userId, deviceId }) => {
    socket.farewell = { type: 'session.revoked', durable: false };
    users.channel(userId).join(socket, { user_id: userId, head_seq: users.head(userId), device_id: deviceId });
  });

  http.on('GET /api/notifications?after_seq&limit&order', ({ query }, { userId }) => {
    const { events, has_more } = users.page(userId, query, 'desc');
    return { notifications: events, head_seq: users.head(userId), has_more };
  });

  http.on('POST /api/notifications/batch-acknowledge up_to_seq task_id', ({ body }, { userId }) =>
    acknowledge(userId, body.need('task_id', isUuid), body.need('up_to_seq', isNumber)),
  );

  return { acknowledge };
}
