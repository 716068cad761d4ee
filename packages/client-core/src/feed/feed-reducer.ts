import type { Clock } from '@vorn/gateway-api/clock';
import { isThreadStatusTerminal } from '@vorn/gateway-api/thread';
import type { DurableThreadEvent, PartialStep, ThreadEvent, ThreadSignal } from '@vorn/gateway-api/thread-events';
import type { ChatMessage } from './chat-message';
import {
  addMessageInto,
  type MessageRows,
  patchMessageInto,
  patchToolCall,
  transitionStatusShape,
  upsertMessageInto,
  userMessageFromPayload,
} from './message-rows';
import type { ToolCallInfo } from './tool-call-info';
import { toolOutcome } from './tool-helpers';

type EventOf<Type extends ThreadEvent['type']> = Extract<ThreadEvent, { type: Type }>;

/** What the log tells of a tool call besides its request. */
interface CallRecord {
  /** The row that holds the call and the place of its request in the log; null until that is loaded. */
  request: { rowId: string; seq: number } | null;
  dispatched: { seq: number; says: Pick<ToolCallInfo, 'target' | 'dispatchedAt'> } | null;
  completed: {
    seq: number;
    says: Pick<ToolCallInfo, 'result' | 'isError' | 'outcome' | 'completedAt' | 'resultMetadata'>;
  } | null;
}

export const WAKE_LABELS: ReadonlyMap<string, string> = new Map([
  ['job_finished', 'Job finished'],
  ['timer', 'Timer fired'],
  ['automation_outcome', 'Automation reported'],
  ['subagent_finished', 'Subagent finished'],
]);

/**
 * Folds a thread's events into the rows of its transcript.
 *
 * The log comes in pages, newest first, with live events in between, so that an event may come long before another that
 * it follows on. The rows are the same in whichever order: each event is kept as what it says about its step, its call
 * or its turn, and a row shows what all of them say together.
 */
export class ThreadFeedReducer {
  /** By tool use id. */
  private readonly calls = new Map<string, CallRecord>();
  /** Calls that were requested and have not completed. */
  private readonly openCalls = new Set<string>();
  /** Where the agent's turns ended, in the order of the log. */
  private readonly turnEnds: { seq: number; at: string }[] = [];
  /** Of the steps whose text was streamed or whose end is known. */
  private readonly steps = new Map<string, 'streaming' | 'ended'>();

  constructor(
    private readonly threadId: string,
    private readonly isSubagent: () => boolean,
    private readonly clock: Pick<Clock, 'now'>,
  ) {}

  /** Whether the rows changed. */
  reduce(event: ThreadEvent, rows: MessageRows): boolean {
    return event.durable ? this.reduceDurable(event, rows) : this.reduceTransport(event, rows);
  }

  /** A step that streams at the time of connecting, with its text so far: later pieces follow on that text. */
  seedPartial(rows: MessageRows, { event_id, text }: PartialStep) {
    const isInLog = (rows.get(event_id)?.seq ?? null) !== null;
    if (!isInLog) this.streamText(rows, event_id, () => text);
  }

  /**
   * Steps whose text was streamed to this client, which have not ended, and which are not among those that stream at
   * the time of connecting. The log may tell how they ended; those that it doesn't know by then were given up, and
   * `dropSteps` removes their text.
   */
  lostSteps(streaming: readonly PartialStep[]): string[] {
    const stillStreaming = new Set(streaming.map(({ event_id }) => event_id));
    return [...this.steps].flatMap(([id, state]) => (state === 'streaming' && !stillStreaming.has(id) ? [id] : []));
  }

  /** Call it with the lost steps once the log has been read up to the head of the connected frame. */
  dropSteps(rows: MessageRows, steps: readonly string[]): boolean {
    const dropped = steps.filter((id) => this.steps.get(id) === 'streaming' && rows.get(id)?.seq === null);
    for (const id of dropped) {
      this.steps.delete(id);
      rows.delete(id);
    }
    return dropped.length > 0;
  }

  /** False for an event of a tool call that has yet to be loaded: it shows only once the call does. */
  applied(event: ThreadEvent): boolean {
    if (event.type !== 'tool.dispatched' && event.type !== 'tool.completed') return true;
    return this.messageIdFor(event.payload.tool_use_id) !== undefined;
  }

  /** The row that holds the call. */
  messageIdFor(toolUseId: string): string | undefined {
    return this.calls.get(toolUseId)?.request?.rowId;
  }

  wakeLabel(source: string): string {
    // The message doesn't say whose it is, but a thread hears only from the other end: its parent or its subagent.
    if (source === 'peer_message') return this.isSubagent() ? 'Parent replied' : 'Subagent replied';
    return WAKE_LABELS.get(source) ?? 'Woke up';
  }

  private reduceDurable(event: DurableThreadEvent, rows: MessageRows): boolean {
    switch (event.type) {
      case 'user.message': {
        const { event_id, payload, seq, timestamp } = event;
        const message = userMessageFromPayload(this.threadId, event_id, payload, seq, new Date(timestamp));
        if (message) addMessageInto(rows, message);
        return message !== null;
      }
      case 'agent.message':
      case 'agent.message_aborted':
        return this.endStep(event, rows);
      case 'agent.tool_calls':
        return this.requestCalls(event, rows);
      case 'tool.dispatched': {
        const { tool_use_id, target } = event.payload;
        const call = this.callRecord(tool_use_id);
        const says = { target, dispatchedAt: event.timestamp };
        if (event.seq >= (call.dispatched?.seq ?? 0)) call.dispatched = { seq: event.seq, says };
        return this.refreshCall(rows, tool_use_id);
      }
      case 'tool.completed':
        return this.completeCall(event, rows);
      case 'task.transitioned': {
        const closed = isThreadStatusTerminal(event.payload.to_status) && this.endTurn(event, rows);
        const shape = transitionStatusShape(event.payload);
        if (shape) this.addStatusRow(rows, event, shape);
        return closed || shape !== null;
      }
      case 'trigger.delivered': {
        const { source } = event.payload;
        const kind = { type: 'status', kind: 'notification', source } as const;
        return this.addStatusRow(rows, event, { kind, content: this.wakeLabel(source) });
      }
      case 'compaction.marker':
        return this.addStatusRow(rows, event, {
          kind: { type: 'status', kind: 'compacted' },
          content: 'Context compacted',
        });
      default:
        return false;
    }
  }

  private addStatusRow(
    rows: MessageRows,
    { event_id, seq, timestamp }: DurableThreadEvent,
    shape: Pick<ChatMessage, 'kind' | 'content'>,
  ) {
    addMessageInto(rows, {
      ...shape,
      threadId: this.threadId,
      eventId: event_id,
      seq,
      timestamp: new Date(timestamp),
    });
    return true;
  }

  // ── the agent's steps ──

  private endStep(event: EventOf<'agent.message' | 'agent.message_aborted'>, rows: MessageRows): boolean {
    const { event_id: id, seq, payload } = event;
    this.steps.set(id, 'ended');
    const text = payload.text ?? '';
    const model = event.type === 'agent.message' ? event.payload.model_id : null;
    const row = rows.get(id);
    const settled = {
      id,
      threadId: this.threadId,
      timestamp: new Date(event.timestamp),
      seq,
      modelId: model ?? row?.modelId ?? null,
      apiMessageId: payload.api_message_id ?? row?.apiMessageId ?? null,
    };
    if (row?.kind.type === 'tool') {
      const toolCalls = row.kind.toolCalls.map((call) => ({ ...call, modelId: call.modelId ?? model }));
      rows.set(id, { ...settled, kind: { type: 'tool', toolCalls, agentMessage: text || null }, content: '' });
    } else {
      const aborted = event.type === 'agent.message_aborted';
      rows.set(id, { ...settled, kind: { type: 'agent', aborted }, content: text });
    }
    return true;
  }

  private reduceTransport(signal: ThreadSignal, rows: MessageRows): boolean {
    switch (signal.type) {
      case 'task.stream':
        return this.streamText(rows, signal.event_id, (text) => text + signal.chunk);
      case 'task.stream.reset':
        return rows.has(signal.event_id) && this.streamText(rows, signal.event_id, () => '');
      case 'tool.progress': {
        const { tool_use_id, chunk } = signal;
        return this.patchCall(rows, tool_use_id, (call) =>
          // Live output may come after the history has told how the call ended.
          call.status === 'completed' ? call : { ...call, outputChunks: [...(call.outputChunks ?? []), chunk] },
        );
      }
      default:
        return false;
    }
  }

  /** Changes the text of a step that is being written; a step that ended, as the log may tell first, has its text. */
  private streamText(rows: MessageRows, id: string, change: (text: string) => string): boolean {
    if (this.steps.get(id) === 'ended') return false;
    this.steps.set(id, 'streaming');
    return upsertMessageInto(
      rows,
      id,
      () => ({
        id,
        kind: { type: 'agent' },
        content: change(''),
        threadId: this.threadId,
        timestamp: new Date(this.clock.now()),
        seq: null,
      }),
      (row) => {
        if (row.kind.type === 'agent') return { ...row, content: change(row.content) };
        if (row.kind.type !== 'tool') return row;
        return { ...row, kind: { ...row.kind, agentMessage: change(row.kind.agentMessage ?? '') || null } };
      },
    );
  }

  // ── tool calls ──

  private requestCalls(event: EventOf<'agent.tool_calls'>, rows: MessageRows): boolean {
    const { parent_event_id: id, seq } = event;
    if (id === null) return false;
    const row = rows.get(id);
    const modelId = row?.modelId ?? null;
    const held = row?.kind.type === 'tool' ? row.kind.toolCalls : [];

    const toolCalls = event.payload.tool_uses.map(({ tool_use_id, tool_name, args }): ToolCallInfo => {
      const record = this.callRecord(tool_use_id);
      record.request = { rowId: id, seq: Math.min(seq, record.request?.seq ?? seq) };
      if (!record.completed) this.openCalls.add(tool_use_id);
      return this.withRecord(record, {
        name: tool_name,
        toolUseId: tool_use_id,
        args,
        status: 'pending',
        result: null,
        isError: false,
        outcome: null,
        target: null,
        modelId,
        dispatchedAt: null,
        completedAt: null,
        outputChunks: held.find(({ toolUseId }) => toolUseId === tool_use_id)?.outputChunks,
      });
    });
    const textOf = ({ kind, content }: ChatMessage) => (kind.type === 'tool' ? kind.agentMessage : content || null);
    return upsertMessageInto(
      rows,
      id,
      () => ({
        id,
        kind: { type: 'tool', toolCalls, agentMessage: null },
        content: '',
        threadId: this.threadId,
        timestamp: new Date(event.timestamp),
        seq,
        modelId,
      }),
      (row) => ({
        ...row,
        kind: { type: 'tool', toolCalls, agentMessage: textOf(row) },
        content: '',
        seq: row.seq ?? seq,
        modelId,
      }),
    );
  }

  private completeCall({ payload, seq, timestamp }: EventOf<'tool.completed'>, rows: MessageRows): boolean {
    const { tool_use_id, result, result_metadata } = payload;
    const call = this.callRecord(tool_use_id);
    this.openCalls.delete(tool_use_id);
    if (seq >= (call.completed?.seq ?? 0)) {
      const outcome = toolOutcome(payload);
      const resultMetadata = result_metadata ?? call.completed?.says.resultMetadata;
      const says = { result, isError: outcome !== 'success', outcome, completedAt: timestamp, resultMetadata };
      call.completed = { seq, says };
    }
    return this.refreshCall(rows, tool_use_id);
  }

  /** Closes the calls that the turn left open. Later turns have ends of their own, which may be known already. */
  private endTurn({ seq, timestamp }: EventOf<'task.transitioned'>, rows: MessageRows): boolean {
    const next = this.nextTurnEnd(seq);
    const end = { seq, at: timestamp };
    if (this.turnEnds[next - 1]?.seq !== seq) this.turnEnds.splice(next, 0, end);
    let changed = false;
    for (const toolUseId of this.openCalls) {
      const request = this.calls.get(toolUseId)?.request;
      if (request && this.turnEnds[this.nextTurnEnd(request.seq)] === end) {
        changed = this.refreshCall(rows, toolUseId) || changed;
      }
    }
    return changed;
  }

  /** The index of the first end of a turn after this place in the log. */
  private nextTurnEnd(seq: number): number {
    let low = 0;
    let high = this.turnEnds.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((this.turnEnds[middle]?.seq ?? 0) > seq) high = middle;
      else low = middle + 1;
    }
    return low;
  }

  private callRecord(toolUseId: string): CallRecord {
    const known = this.calls.get(toolUseId);
    if (known) return known;
    const record: CallRecord = { request: null, dispatched: null, completed: null };
    this.calls.set(toolUseId, record);
    return record;
  }

  /** False while the row of the call has yet to be loaded. */
  private refreshCall(rows: MessageRows, toolUseId: string): boolean {
    const record = this.callRecord(toolUseId);
    return this.patchCall(rows, toolUseId, (call) => this.withRecord(record, call));
  }

  private patchCall(rows: MessageRows, toolUseId: string, mutate: (call: ToolCallInfo) => ToolCallInfo): boolean {
    const rowId = this.messageIdFor(toolUseId);
    return rowId !== undefined && patchMessageInto(rows, rowId, (row) => patchToolCall(row, toolUseId, mutate));
  }

  private withRecord({ request, dispatched, completed }: CallRecord, call: ToolCallInfo): ToolCallInfo {
    const placed = { ...call, ...dispatched?.says };
    const closed = { status: 'completed', outputChunks: undefined } as const;
    if (completed) return { ...placed, ...closed, ...completed.says };
    const end = request && this.turnEnds[this.nextTurnEnd(request.seq)];
    if (end) return { ...placed, ...closed, isError: false, outcome: 'cancelled', completedAt: end.at };
    return { ...placed, status: dispatched ? 'running' : 'pending' };
  }
}
