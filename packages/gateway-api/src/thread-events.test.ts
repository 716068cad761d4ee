/*
 * Checks how raw frames become thread events, connected frames and open prompts. Most cases take a
 * frame from `durable`, parse it, and look at both the result and the console, because the parsers
 * report a misfit by a warning and null instead of throwing. Together they mark the line between
 * what is forgiven silently, what is kept opaquely and what is dropped.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { parseServerPendingPrompt } from './thread-event-prompts';
import { parseThreadEvent, parseThreadFeedConnected } from './thread-events';

const ID = '3f1c2b4a-0000-4000-8000-000000000001';

/**
 * Builds a valid durable frame around a payload. `envelope` is spread after the defaults, so a
 * case can replace any of them, or remove one by passing undefined. `parent_event_id` and
 * `causation_id` are left out on purpose of no case: they read as null.
 */
const durable = (type: string, payload: object, envelope: object = {}) => ({
  type,
  durable: true,
  event_id: ID,
  seq: 4,
  schema_version: 1,
  timestamp: '2026-01-02T03:04:05.000Z',
  provenance: { actor: 'system' },
  ...envelope,
  payload,
});

// Spies are renewed before each test, so a count of warnings covers that test alone.
beforeEach(() => {
  vi.restoreAllMocks();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'info').mockImplementation(() => {});
});

// Each row pairs a frame with the part of the payload that matters. A value outside a known set
// falls back instead of failing the event: the reason "meteor" becomes "error", and the status
// "dreaming" becomes "unknown". `.catch` also covers absent members, so a goal without a state is
// "executing".
test.each([
  [
    durable('user.message', {
      text: 'hi',
      images: [{ blob_id: ID, name: 'a', mime_type: 'image/png', byte_size: 1, url: '/a' }],
    }),
    { text: 'hi', attachments: [], images: [{ kind: 'blob', blob_id: ID }] },
  ],
  [
    durable('agent.message', { tokens: { input: 3, output: 2, cache_read: null } }),
    { text: null, api_message_id: null, model_id: null, tokens: { input: 3, output: 2, cacheRead: 0, cacheCreate: 0 } },
  ],
  [
    durable('agent.message_aborted', { reason: 'meteor', tokens: { input: 0, output: 0 } }),
    { text: null, reason: 'error' },
  ],
  [
    durable('agent.tool_calls', { tool_uses: [{ tool_use_id: 't', tool_name: 'bash', input: { command: 'ls' } }] }),
    { tool_uses: [{ tool_use_id: 't', tool_name: 'bash', args: { command: 'ls' } }] },
  ],
  [
    durable('task.transitioned', { from_status: 'running', to_status: 'dreaming', result_status: 'so-so' }),
    { to_status: 'unknown', result_status: null },
  ],
  [durable('task.transitioned', { to_status: 'suspended', reason: 'solar_flare' }), { reason: 'unknown' }],
  [
    durable('tool.completed', {
      tool_use_id: 't',
      result: '',
      is_error: 'no',
      outcome: 'maybe',
      result_metadata: { type: 'hologram' },
    }),
    { is_error: null, outcome: null, result_metadata: null },
  ],
  [
    durable('goal.changed', { goal_id: ID, objective: 'o', success_conditions: 'all' }),
    { state: 'executing', success_conditions: null, max_usd: null },
  ],
  [durable('compaction.marker', {}), { recovery_count: 0 }],
  [
    durable('ask_user.requested', { prompt_id: ID, tool_use_id: 't', content: { questions: [{ question: 'Why?' }] } }),
    {
      addressee: null,
      content: {
        questions: [{ question: 'Why?', header: null, freetext: false, options: null, multi_select: false }],
      },
    },
  ],
])('reads $0.type', (frame, payload) => {
  expect(parseThreadEvent(frame)).toMatchObject({ type: frame.type, seq: 4, parent_event_id: null, payload });
  // Fallbacks are silent; a warning would mean that the whole event was dropped.
  expect(console.warn).not.toHaveBeenCalled();
});

// The rows reach null by two paths. A known type that doesn't fit is dropped at once; an unknown
// type gets a second try as an opaque durable event, which "task.sparkle" fails by `durable:
// false` and "task.sparkled" by its missing provenance.
test.each([
  ['a known type without a required member', durable('agent.message', { text: 'x' })],
  ['a target of an unknown type', durable('tool.dispatched', { tool_use_id: 't', target: { type: 'moon' } })],
  ['an unknown actor', durable('compaction.marker', {}, { provenance: { actor: 'ghost' } })],
  [
    'a user without a valid device',
    durable('compaction.marker', {}, { provenance: { actor: 'user', sender_device_id: 'x' } }),
  ],
  ['an unknown signal', { type: 'task.sparkle', durable: false }],
  ['an unknown event without provenance', durable('task.sparkled', {}, { provenance: undefined })],
])('drops %s with a warning', (_name, frame) => {
  expect(parseThreadEvent(frame)).toBeNull();
  expect(console.warn).toHaveBeenCalledOnce();
});

test('keeps an unknown durable event for its place in the log', () => {
  // Even the payload may be missing, since only the envelope of an unknown event is checked.
  const { payload: _, ...bare } = durable('task.sparkled', {});
  // The original type moves to `kind`, which leaves `type` free for one fixed marker.
  expect(parseThreadEvent(bare)).toMatchObject({ type: '__unknown__', kind: 'task.sparkled', seq: 4, durable: true });
});

test('a transition without a reason is no suspension for an unknown one', () => {
  const event = parseThreadEvent(durable('task.transitioned', { to_status: 'running' }));
  // An unrecognised reason such as "solar_flare" reads as "unknown", but an absent one must stay
  // absent.
  expect(event).not.toHaveProperty('payload.reason');
});

test('forgives an older user the missing device, and any actor a malformed cause', () => {
  const provenance = { actor: 'legacy_user', sender_device_id: 'x', causation_id: 'y' };
  // The same bad device id under the actor "user" drops the event, as a row above shows.
  expect(parseThreadEvent(durable('compaction.marker', {}, { provenance }))).toMatchObject({
    provenance: { actor: 'legacy_user', sender_device_id: null, causation_id: null },
  });
});

test('reads the connected frame of an older gateway, but none without its thread', () => {
  const task = { id: ID, status: 'running', prompt: 'hi', updated_at: '2026-01-02T03:04:05.000Z' };
  // The lists that the frame lacks become empty, so callers can iterate over them without a check.
  expect(parseThreadFeedConnected({ type: 'connected', task, head_seq: 7 })).toMatchObject({
    task: { id: ID, status: 'running' },
    head_seq: 7,
    partial_steps: [],
    queued_messages: [],
  });
  expect(parseThreadFeedConnected({ type: 'connected', head_seq: 7 })).toBeNull();
});

test('reads an open prompt, and names the kind of one that it does not know', () => {
  const tools = [{ tool_use_id: 't', name: 'bash', input: { command: 'ls' } }];
  const prompt = { kind: 'tool_approval', prompt_id: ID, payload: { prompt_id: ID, tools } };
  // The rename from `input` to `args` also happens inside a prompt's nested payload.
  expect(parseServerPendingPrompt(prompt)).toMatchObject({ payload: { tools: [{ args: { command: 'ls' } }] } });
  expect(parseServerPendingPrompt({ ...prompt, kind: 'duel' })).toBeNull();
  // The kind is read from the raw value, because a failed parse yields no data to take it from.
  expect(console.warn).toHaveBeenCalledWith(expect.any(String), 'duel', expect.any(Array));
});
