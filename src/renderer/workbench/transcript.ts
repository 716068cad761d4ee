/*
 * Builds the lines of a thread from three sources: durable events, text still being streamed, and
 * messages waiting in the queue. Streamed and queued entries are provisional and keyed by event
 * id; when the durable event with that id is added, it takes their place. From then on the id is
 * settled, and late signals about it are ignored.
 */
import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import type { DurableThreadEvent, ThreadFeedConnected, ThreadSignal } from '@vorn/gateway-api/thread-events';

export interface Line {
  id: string;
  from: 'You' | 'Agent' | 'Tool' | 'Thread';
  text: string;
}

/** A thread as text: what its log says, then what is being written, then what waits for the agent. */
export class Transcript {
  private readonly log: Line[] = [];
  /** Ids of the log's events. What the socket tells of them arrives late and no longer counts. */
  private readonly settled = new Set<string>();
  /**
   * Text received so far, by event id. A Map keeps the order in which the ids first came.
   */
  private readonly streamed = new Map<string, string>();
  private readonly queued = new Map<string, string>();

  /**
   * Put together anew on every read, so callers get an array of their own. A queued 'Hi' reads 'Hi
   * (waiting)'.
   */
  get lines(): Line[] {
    return [
      ...this.log,
      ...Array.from(this.streamed, ([id, text]): Line => ({ id, from: 'Agent', text })),
      ...Array.from(this.queued, ([id, text]): Line => ({ id, from: 'You', text: `${text} (waiting)` })),
    ];
  }

  connected({ partial_steps, queued_messages }: ThreadFeedConnected) {
    // What the connection reports replaces what was gathered before. Without clearing, a streamed
    // 'All ' followed by a reported 'All done.' would become 'All All done.'. Settled ids are
    // kept, so steps already in the log don't come back.
    this.streamed.clear();
    this.queued.clear();
    for (const step of partial_steps) this.stream(step.event_id, step.text);
    for (const message of queued_messages) this.queue(message);
  }

  /** Events come in the order of the log, each once. */
  add(event: DurableThreadEvent) {
    // Settled even when the event yields no line, so that its late pieces can't show up either.
    this.settled.add(event.event_id);
    this.streamed.delete(event.event_id);
    this.queued.delete(event.event_id);
    const line = describe(event);
    if (line) this.log.push({ id: event.event_id, ...line });
  }

  signal(signal: ThreadSignal) {
    switch (signal.type) {
      case 'task.stream':
        this.stream(signal.event_id, signal.chunk);
        break;
      case 'task.stream.reset':
        // Drops the text but doesn't settle the id: later chunks start it again from nothing.
        this.streamed.delete(signal.event_id);
        break;
      case 'task.queued_message':
        this.queue(signal.message);
        break;
      case 'task.queued_message_removed':
        this.queued.delete(signal.id);
        break;
    }
  }

  private stream(id: string, chunk: string) {
    if (!this.settled.has(id)) this.streamed.set(id, (this.streamed.get(id) ?? '') + chunk);
  }

  private queue({ id, text }: QueuedMessageInfo) {
    // A message queued again under the same id replaces its text and keeps its place.
    if (!this.settled.has(id)) this.queued.set(id, text);
  }
}

function describe(event: DurableThreadEvent): Omit<Line, 'id'> | null {
  switch (event.type) {
    case 'user.message':
      return { from: 'You', text: event.payload.text };
    case 'agent.message':
    case 'agent.message_aborted':
      // An empty text gives no line at all.
      return event.payload.text ? { from: 'Agent', text: event.payload.text } : null;
    case 'agent.tool_calls':
      return {
        from: 'Tool',
        text: event.payload.tool_uses.map((call) => `${call.tool_name} ${JSON.stringify(call.args)}`).join('\n'),
      };
    case 'tool.completed':
      return { from: 'Tool', text: event.payload.result };
    case 'task.transitioned':
      // The most telling text there is: the error, else the reason, else the bare status.
      return { from: 'Thread', text: event.payload.error ?? event.payload.reason ?? event.payload.to_status };
    case 'ask_user.requested':
      return { from: 'Agent', text: event.payload.content.questions.map(({ question }) => question).join('\n') };
    case 'tool.approval_requested':
      return { from: 'Agent', text: `May I run ${event.payload.tools.map(({ name }) => name).join(', ')}?` };
    default:
      return null;
  }
}
