/*
 * Follows one thread by combining a paged HTTP log with a socket, and hands each new state to
 * `show`. Durable events enter the transcript from the log alone; a durable frame on the socket
 * merely triggers another read, while passing signals go straight in. `head` carries the position
 * from one page to the next, and the log and the socket each keep their own problem text.
 */
import { WsTransport } from '@vorn/client-core/transport/ws-transport';
import { refreshAuth } from '@vorn/gateway-api/auth-refresh';
import { sleep } from '@vorn/gateway-api/clock';
import { notifyClientRetired } from '@vorn/gateway-api/lockout-signals';
import { BACKFILL_PAGE, parseThreadEvent, parseThreadFeedConnected } from '@vorn/gateway-api/thread-events';
import { z } from '@vorn/gateway-api/z';
import { connectivity, type Gateway } from './gateway';
import { keepFresh, RETRY_MS } from './keep-fresh';
import { type Line, Transcript } from './transcript';

/**
 * The loose row keeps fields beyond `seq`, which `parseThreadEvent` needs later.
 */
const PageSchema = z.object({ events: z.array(z.looseObject({ seq: z.int() })), has_more: z.boolean() });

export interface ThreadView {
  /** Null until the whole history is there. */
  lines: Line[] | null;
  problem: string | null;
}

/**
 * Shows a thread live until the result is called. The log is read over HTTP alone, page after page, and the socket tells
 * when: so nothing is missed or doubled, whatever frames get lost.
 */
export function followThread(
  gateway: Gateway,
  threadId: string,
  show: (view: ThreadView) => void,
  onTransition: () => void,
): () => void {
  const transcript = new Transcript();
  // Sequence number of the last row read. Each query asks for what comes after it, so a repeated
  // read goes on from there.
  let head = -1;
  let isLoaded = false;
  let socketProblem: string | null = null;
  let logProblem: string | null = null;
  // The socket's problem hides the log's while both exist.
  const update = () => show({ lines: isLoaded ? transcript.lines : null, problem: socketProblem ?? logProblem });

  const log = keepFresh(
    async () => {
      const query = `after_seq=${head}&order=asc&limit=${BACKFILL_PAGE}`;
      return PageSchema.parse(await gateway.json('GET', `/api/tasks/${threadId}/events?${query}`));
    },
    ({ events, has_more }) => {
      for (const row of events) {
        // Moves on even for a row that does not parse, otherwise the same page would be asked for
        // again and again.
        head = row.seq;
        const event = parseThreadEvent(row);
        if (event?.durable) transcript.add(event);
        if (event?.type === 'task.transitioned') onTransition();
      }
      // Called from within a running read, this only marks another one as wanted, and the loop in
      // `keepFresh` then fetches the next page. With three pages, `lines` stays null until the
      // third has been used.
      if (has_more) log.refresh();
      else isLoaded = true;
    },
    (problem) => {
      logProblem = problem;
      update();
    },
  );

  const transport = new WsTransport({ clientVersion: __CLIENT_VERSION__, connectivity });
  transport.onConnect = () => {
    socketProblem = null;
    // Catches up on whatever was logged while the socket was down.
    log.refresh();
    update();
  };
  transport.onMessage = (frame) => {
    if ((frame as { type?: unknown } | null)?.type === 'connected') {
      const connected = parseThreadFeedConnected(frame);
      if (connected) transcript.connected(connected);
    } else {
      const event = parseThreadEvent(frame);
      if (event?.durable) log.refresh();
      else if (event) transcript.signal(event);
    }
    update();
  };
  transport.onDisconnect = (code, reason, kind) => {
    if (code === 4426) notifyClientRetired();
    if (kind === 'paused') void recheckToken();
    if (kind === 'terminal') log.stop();
    socketProblem =
      kind === 'terminal' ? reason || 'The gateway refuses this thread.' : 'Not connected. Trying again …';
    update();
  };
  /** When the token proves good after all, the socket tries again; else the session ends, and this with it. */
  async function recheckToken() {
    await refreshAuth();
    await sleep(RETRY_MS);
    transport.rearm();
  }
  transport.connect(
    () => gateway.feedURL(threadId),
    () => gateway.token,
  );
  // The history does not wait for the socket. If that connects during this read, its refresh adds
  // one more read afterwards.
  log.refresh();

  return () => {
    transport.disconnect();
    log.stop();
  };
}
