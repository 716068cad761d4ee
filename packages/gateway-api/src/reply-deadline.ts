import { type Clock, systemClock } from './clock';

/** No reply to a request has begun in time. */
export class NoReplyError extends Error {
  override name = 'NoReplyError';
}

/** Gives up a request when its reply has not begun after `ms`. Once it has, the rest may take as long as it needs. */
export async function withReplyDeadline<Reply>(
  ms: number,
  send: (signal: AbortSignal) => Promise<Reply>,
  { signal, clock = systemClock }: { signal?: AbortSignal; clock?: Clock },
): Promise<Reply> {
  const deadline = new AbortController();
  const cancel = clock.after(ms, () => deadline.abort(new NoReplyError(`No reply after ${ms} ms`)));
  try {
    return await send(signal ? AbortSignal.any([signal, deadline.signal]) : deadline.signal);
  } finally {
    cancel();
  }
}
