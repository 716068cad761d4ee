import { sleep } from '@vorn/gateway-api/clock';
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { createTestStore, type GatewayCall } from '../store/test-store';
import { idOf } from '../threads/test-threads';
import { selectThreadMessages } from './messages-slice';
import { createThreadFeedPort } from './thread-feed-socket';

interface Row {
  seq: number;
  type: string;
  payload: object;
}

/** One end of a socket, with the members that the transport uses. */
class TestSocket {
  readonly OPEN = 1;
  readyState = 1;
  onopen: (() => void) | null = null;
  onmessage: ((event: { data: string }) => void) | null = null;
  onclose: ((event: { code: number; reason: string }) => void) | null = null;

  constructor(readonly threadId: string) {}

  send() {}
  close() {
    this.readyState = 3;
  }
  receive(frame: object) {
    if (this.readyState === this.OPEN) this.onmessage?.({ data: JSON.stringify(frame) });
  }
  lose(code: number) {
    if (this.readyState === this.OPEN) this.onclose?.({ code, reason: '' });
    this.readyState = 3;
  }
}

/** For tests: a gateway that keeps the logs of threads, and whose network fails when the test says so. */
export class TestGateway {
  readonly clock = createDrivenClock();
  isOnline = true;
  /** As if the token had characters that a socket's protocol can't contain. */
  refusesSockets = false;
  /** How many of the next frames get lost, the connected frame included. */
  framesToLose = 0;
  /** How many of the next requests for the history are refused. */
  refusals = 0;
  /** How long requests take from now on. With `Infinity`, they are never answered. */
  latencyMs = 0;
  /** The additional time of all requests except those for the history. */
  recordDelayMs = 0;
  /** Threads that the agent of another has started. */
  readonly subagents = new Set<string>();
  /** Events that the history does not have (yet). */
  readonly unwritten = new Set<number>();
  private readonly logs = new Map<string, Row[]>();
  private readonly sockets = new Set<TestSocket>();
  private sent = 0;

  /** Writes an event into the thread's log and tells those who follow it. */
  add(threadId: string, type: string, payload: object, id?: string, parent_event_id?: string) {
    const log = this.log(threadId);
    const row = {
      type,
      durable: true,
      event_id: id ?? idOf(1_000_000 + ++this.sent),
      seq: log.length,
      schema_version: 1,
      timestamp: new Date(Date.UTC(2026, 0, 1) + log.length * 1000).toISOString(),
      provenance: { actor: 'system' },
      parent_event_id,
      payload,
    };
    log.push(row);
    this.publish(threadId, { ...row, channel_seq: log.length });
    return row;
  }

  say(threadId: string, text: string, id?: string) {
    return this.add(threadId, 'user.message', { text }, id);
  }

  askForApproval(threadId: string, prompt: number) {
    const tools = [{ tool_use_id: 'call', name: 'bash', input: {} }];
    return this.add(threadId, 'tool.approval_requested', { prompt_id: idOf(prompt), tools });
  }

  publish(threadId: string, frame: object) {
    for (const socket of this.socketsOf(threadId)) {
      if (this.framesToLose > 0) this.framesToLose--;
      else socket.receive(frame);
    }
  }

  connectedFrame(threadId: string, partial_steps: object[] = []) {
    const { length } = this.log(threadId);
    const task = this.record(threadId);
    return { type: 'connected', task, head_seq: length - 1, channel_seq: length, partial_steps };
  }

  socketsOf(threadId: string) {
    return [...this.sockets].filter((socket) => socket.threadId === threadId && socket.readyState === socket.OPEN);
  }

  closeSockets(code = 1006) {
    for (const socket of this.sockets) socket.lose(code);
  }

  cut() {
    this.isOnline = false;
    this.closeSockets();
  }

  /** Another client of the same user, with a port of its own. */
  connectClient({ pinned = [] as string[], onNextFrame = (task: () => void) => task() } = {}) {
    const threadFeed = createThreadFeedPort({
      clientVersion: '1',
      clock: this.clock,
      random: () => 0.5,
      createSocket: (url) => this.open(new URL(url).pathname.slice(1)) as unknown as WebSocket,
      url: (threadId) => `ws://gateway/${threadId}`,
      token: () => 'secret',
      getPinnedThreadIds: () => pinned,
    });
    const answer = (call: GatewayCall) => this.answer(call);
    const test = createTestStore({ answer, ports: { threadFeed, clock: this.clock, onNextFrame } });
    const state = () => test.store.getState();
    return { ...test, state, pinned, rows: (threadId: string) => selectThreadMessages(state(), threadId) };
  }

  private open(threadId: string) {
    if (this.refusesSockets) throw new SyntaxError('invalid protocol');
    const socket = new TestSocket(threadId);
    this.sockets.add(socket);
    void Promise.resolve().then(() => {
      if (!this.isOnline) return socket.lose(1006);
      socket.onopen?.();
      if (this.framesToLose > 0) this.framesToLose--;
      else socket.receive(this.connectedFrame(threadId));
    });
    return socket;
  }

  private async answer({ path }: GatewayCall) {
    const { pathname, searchParams } = new URL(path, 'http://gateway');
    const [, threadId = '', list] = pathname.match(/^\/api\/tasks\/([^/]+)(?:\/(.+))?$/) ?? [];
    const delayMs = this.latencyMs + (list === 'events' ? 0 : this.recordDelayMs);
    if (delayMs > 0) await sleep(delayMs, undefined, this.clock);
    if (!this.isOnline) throw new TypeError('Failed to fetch');
    if (list !== 'events')
      return { task: this.record(threadId), jobs: [], triggers: [], automations: [], children: [] };
    if (this.refusals > 0) {
      this.refusals--;
      throw new Error('refused');
    }
    return this.page(
      this.log(threadId).filter(({ seq }) => !this.unwritten.has(seq)),
      searchParams,
    );
  }

  private page(log: readonly Row[], query: URLSearchParams) {
    const after = Number(query.get('after_seq') ?? -1);
    const before = Number(query.get('before_seq') ?? Number.POSITIVE_INFINITY);
    const limit = Number(query.get('limit'));
    const rows = log.filter(({ seq }) => seq > after && seq < before);
    const events = query.get('order') === 'desc' ? rows.toReversed().slice(0, limit) : rows.slice(0, limit);
    return { events, has_more: events.length < rows.length };
  }

  private record(id: string) {
    const parent_task_id = this.subagents.has(id) ? idOf(0) : null;
    return { id, status: 'running', prompt: '', updated_at: new Date(0).toISOString(), parent_task_id };
  }

  private log(threadId: string): Row[] {
    const log = this.logs.get(threadId) ?? [];
    this.logs.set(threadId, log);
    return log;
  }
}
