/*
 * Builds a thread's durable events in memory, in the order in which they are added. The helpers
 * each fill in the payload of one event type and pass it to a shared function, which numbers,
 * dates and appends the event. They return that event, so a test can hand its `event_id` on as the
 * parent of a later one.
 */
import type { DurableThreadEvent } from '@vorn/gateway-api/thread-events';

type EventOf<Type> = Extract<DurableThreadEvent, { type: Type }>;
type KnownType = Exclude<DurableThreadEvent['type'], '__unknown__'>;

/** For tests: a thread's log as it is read, event after event, a minute between them. */
export function createTestLog() {
  const events: DurableThreadEvent[] = [];

  const add = <Type extends KnownType>(
    type: Type,
    payload: EventOf<Type>['payload'],
    { id = `event-${events.length + 1}`, parent = null }: { id?: string; parent?: string | null } = {},
  ) => {
    // Counts from 1: the first event gets seq 1, the default id `event-1` and the time 00:01 UTC,
    // the 60th gets 01:00.
    const seq = events.length + 1;
    // The cast turns off checking of these fields; the payload is still checked against `Type` by
    // the parameter.
    const event = {
      type,
      durable: true,
      event_id: id,
      seq,
      schema_version: 1,
      timestamp: new Date(Date.UTC(2026, 0, 1, 0, seq)).toISOString(),
      parent_event_id: parent,
      provenance: { actor: 'system', causation_id: null },
      payload,
    } as unknown as EventOf<Type>;
    events.push(event);
    return event;
  };

  // `events` is the live array, so it grows with later calls.
  return {
    events,
    add,
    // An omitted `id` arrives as undefined, which makes `add` use its default.
    userSays: (text: string, id?: string) => add('user.message', { text, attachments: [], images: [] }, { id }),
    /** The end of a step, which is also the parent of its calls. */
    agentSays: (text: string | null, { id, model = 'deep' }: { id?: string; model?: string | null } = {}) =>
      add(
        'agent.message',
        {
          text,
          api_message_id: `api-${events.length + 1}`,
          model_id: model,
          tokens: { input: 1, output: 1, cacheRead: 0, cacheCreate: 0 },
        },
        { id },
      ),
    requests: (parent: string | null, ...calls: string[]) =>
      add(
        'agent.tool_calls',
        { tool_uses: calls.map((tool_use_id) => ({ tool_use_id, tool_name: 'bash', args: { command: tool_use_id } })) },
        { parent },
      ),
    dispatches: (tool_use_id: string) =>
      add('tool.dispatched', { tool_use_id, target: { type: 'single', device_id: 'laptop' } }),
    // `says` is spread last, so its fields replace those of the successful outcome.
    completes: (tool_use_id: string, says: Partial<EventOf<'tool.completed'>['payload']> = {}) =>
      add('tool.completed', {
        tool_use_id,
        result: `result of ${tool_use_id}`,
        is_error: null,
        result_metadata: null,
        outcome: 'success',
        ...says,
      }),
    threadBecomes: (
      to_status: EventOf<'task.transitioned'>['payload']['to_status'],
      says: Partial<EventOf<'task.transitioned'>['payload']> = {},
    ) =>
      add('task.transitioned', {
        from_status: 'unknown',
        to_status,
        reason: null,
        error: null,
        result_status: null,
        result_summary: null,
        ...says,
      }),
  };
}
