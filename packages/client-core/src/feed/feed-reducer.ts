import type { Clock } from '@vorn/gateway-api/clock';
import { isThreadStatusTerminal } from '@vorn/gateway-api/thread';
import type { DurableThreadEvent, PartialStep, ThreadEvent, ThreadSignal } from '@vorn/gateway-api/thread-events';
import type { ChatMessage } from './chat-message';
import {
  addMessageInto,
  COMPACTED_TEXT,
  type MessageRows,
  patchMessageInto,
  patchToolCall,
  transitionStatusShape,
  upsertMessageInto,
  userMessageFromPayload,
  wakeText,
} from './message-rows';
import type { ToolCallInfo } from './tool-call-info';
import { type CallLog, type CallRequest, callFromLog } from './tool-call-state';

type EventOf<Type extends ThreadEvent['type']> = Extract<ThreadEvent, { type: Type }>;

interface CallRecord extends CallLog {
  /** The row that holds the call; null until its request is loaded. */
  rowId: string | null;
  /** Where the call was first requested. */
  requestSeq: number;
}

/**
 * Folds a thread's events into the rows of its transcript.
 *
 * The log arrives in pages, the newest first, with live events in between, so that an event may arrive long before the
 * one that it follows. The order makes no difference to the rows: the reducer keeps what each event says about its
 * step, its call or its turn, and a row shows it all together.
 */
export class ThreadFeedReducer {
  /** By tool use id. */
  private readonly calls = new Map<string, CallRecord>();
  /** Calls that were requested and have not completed. */
  private readonly openCalls = new Set<CallRecord>();
  /** Where the agent's turns ended, in the order of the log. */
  private readonly turnEnds: EventOf<'task.transitioned'>[] = [];
  /** The steps whose text was streamed or whose end is known. */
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

  /** Shows the text so far of a step that is being streamed at the time of connecting. Later pieces are added to it. */
  seedPartial(rows: MessageRows, { event_id, text }: PartialStep) {
    this.streamText(rows, event_id, () => text);
  }

  /**
   * Returns the steps that were being streamed before and are not at the time of connecting. The log may tell how they
   * ended. If it doesn't, they were given up, and `dropSteps` removes their text.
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

  /** The row that holds the call, once its request is loaded. */
  messageIdFor(toolUseId: string): string | undefined {
    return this.calls.get(toolUseId)?.rowId ?? undefined;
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
        const call = this.callRecord(event.payload.tool_use_id);
        if (event.seq >= (call.dispatched?.seq ?? 0)) call.dispatched = event;
        return this.refreshCall(rows, call);
      }
      case 'tool.completed': {
        const call = this.callRecord(event.payload.tool_use_id);
        if (event.seq >= (call.completed?.seq ?? 0)) call.completed = event;
        this.openCalls.delete(call);
        return this.refreshCall(rows, call);
      }
      case 'task.transitioned': {
        const closed = isThreadStatusTerminal(event.payload.to_status) && this.endTurn(event, rows);
        const shape = transitionStatusShape(event.payload);
        if (shape) this.addStatusRow(rows, event, shape);
        return closed || shape !== null;
      }
      case 'trigger.delivered': {
        const { source } = event.payload;
        const kind = { type: 'status', kind: 'notification', source } as const;
        return this.addStatusRow(rows, event, { kind, content: wakeText(source, this.isSubagent()) });
      }
      case 'compaction.marker':
        return this.addStatusRow(rows, event, {
          kind: { type: 'status', kind: 'compacted' },
          content: COMPACTED_TEXT,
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
      kind: shape.kind,
      content: shape.content,
      threadId: this.threadId,
      eventId: event_id,
      seq,
      timestamp: new Date(timestamp),
    });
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
        return patchMessageInto(rows, this.messageIdFor(tool_use_id) ?? '', (row) =>
          patchToolCall(row, tool_use_id, (call) =>
            // Live output may come after the history has told how the call ended.
            call.status === 'completed' ? call : { ...call, outputChunks: [...(call.outputChunks ?? []), chunk] },
          ),
        );
      }
      default:
        return false;
    }
  }

  // ── the agent's steps ──
  // Rows of steps and their calls are written out member by member: a history has thousands of them, and copying them
  // with spread takes the engine ten times as long.

  private endStep(event: EventOf<'agent.message' | 'agent.message_aborted'>, rows: MessageRows): boolean {
    const { event_id: id, seq, payload } = event;
    this.steps.set(id, 'ended');
    const text = payload.text ?? '';
    const model = event.type === 'agent.message' ? event.payload.model_id : null;
    const row = rows.get(id);
    const toolCalls =
      row?.kind.type === 'tool'
        ? row.kind.toolCalls.map((call) => ({ ...call, modelId: call.modelId ?? model }))
        : null;
    rows.set(id, {
      id,
      kind: toolCalls
        ? { type: 'tool', toolCalls, agentMessage: text || null }
        : { type: 'agent', aborted: event.type === 'agent.message_aborted' },
      content: toolCalls ? '' : text,
      threadId: this.threadId,
      timestamp: new Date(event.timestamp),
      seq,
      modelId: model ?? row?.modelId ?? null,
      apiMessageId: payload.api_message_id ?? row?.apiMessageId ?? null,
    });
    return true;
  }

  /**
   * Changes the text of a step that is being streamed. A step that has ended keeps its text: the log may tell of the
   * end before the last pieces arrive.
   */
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

    const toolCalls = event.payload.tool_uses.map(({ tool_use_id, tool_name, args }) => {
      const call = this.callRecord(tool_use_id);
      call.rowId = id;
      call.requestSeq = Math.min(seq, call.requestSeq);
      if (!call.completed) this.openCalls.add(call);
      const { outputChunks } = held.find(({ toolUseId }) => toolUseId === tool_use_id) ?? {};
      return this.show(call, { name: tool_name, args, modelId, outputChunks });
    });
    const text = row?.kind.type === 'tool' ? row.kind.agentMessage : row?.content;
    rows.set(id, {
      id,
      kind: { type: 'tool', toolCalls, agentMessage: text || null },
      content: '',
      threadId: this.threadId,
      timestamp: row?.timestamp ?? new Date(event.timestamp),
      seq: row?.seq ?? seq,
      modelId,
      apiMessageId: row?.apiMessageId ?? null,
    });
    return true;
  }

  /** Closes the calls that the turn left open. Later turns have ends of their own, which may be known already. */
  private endTurn(end: EventOf<'task.transitioned'>, rows: MessageRows): boolean {
    this.turnEnds.splice(this.turnAt(end.seq), 0, end);
    let changed = false;
    for (const call of this.openCalls) {
      if (this.turnEnds[this.turnAt(call.requestSeq)] === end) changed = this.refreshCall(rows, call) || changed;
    }
    return changed;
  }

  /**
   * Returns the index in `turnEnds` of the turn to which this place in the log belongs. Searches from the end, since
   * most callers ask about recent events.
   */
  private turnAt(seq: number): number {
    return this.turnEnds.findLastIndex((end) => end.seq <= seq) + 1;
  }

  private callRecord(toolUseId: string): CallRecord {
    let call = this.calls.get(toolUseId);
    if (!call) {
      call = { toolUseId, rowId: null, requestSeq: Number.POSITIVE_INFINITY, dispatched: null, completed: null };
      this.calls.set(toolUseId, call);
    }
    return call;
  }

  private show(call: CallRecord, request: CallRequest): ToolCallInfo {
    return callFromLog(call, call.completed ? undefined : this.turnEnds[this.turnAt(call.requestSeq)], request);
  }

  /** Returns false while the row of the call has yet to be loaded. */
  private refreshCall(rows: MessageRows, call: CallRecord): boolean {
    if (call.rowId === null) return false;
    return patchMessageInto(rows, call.rowId, (row) =>
      patchToolCall(row, call.toolUseId, (shown) => this.show(call, shown)),
    );
  }
}
