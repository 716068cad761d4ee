/*
 * Checks how a task record from the wire becomes a thread, and how the thread's status and
 * suspended reason are then judged. The tests feed plain objects to `VThreadSchema`, and all but
 * the first build theirs by spreading changes over the same minimal record. They cover a full
 * record, one with nothing but the required members, an oversized title, and status words that the
 * client doesn't know. The status predicates get values that the schema has already read, so
 * fallback and predicate are tested together.
 */
import { expect, test } from 'vitest';
import {
  isThreadNeedsAttention,
  isThreadStatusActive,
  isThreadStatusTerminal,
  parseThreadStatus,
  VThreadSchema,
} from './thread';

/**
 * One digit short of a uuid. Each use appends its own, so a mix-up between, say, the project's id
 * and the workspace's shows up in the comparison.
 */
const ID = '3f1c2b4a-0000-4000-8000-00000000000';
const AT = '2026-03-01T10:00:00.000Z';
/**
 * The least that the schema accepts: every other member has a default or may be absent.
 */
const core = { id: `${ID}1`, prompt: 'Fix the test', updated_at: AT };

test('a full thread is read member by member', () => {
  const wire = {
    ...core,
    status: 'suspended',
    title: 'Tests',
    last_interaction_at: '2026-03-01T09:00:00.000Z',
    suspended_reason: 'awaiting_approval',
    kind: 'subagent',
    parent_task_id: `${ID}2`,
    agent_name: 'Scout',
    subagent_profile: 'fast_search',
    project_id: `${ID}3`,
    workspace_id: `${ID}4`,
    model_id: 'large',
    model_auto: true,
    enable_thinking: false,
    reasoning_effort: 'high',
    reasoning_by_model: { large: { enable_thinking: true, reasoning_effort: 'low', reasoning_pro: true }, small: {} },
    participants: [{ device_id: `${ID}5`, roles: ['messages', 'observer', 'tools'], workdir: '/code' }],
    message_count: 3,
    archived: true,
    delete_after: '2026-04-01T00:00:00.000Z',
    created_at: '2026-02-01T00:00:00.000Z',
    completed_at: '2026-03-01T00:00:00.000Z',
    pending_prompts: [],
  };
  // Strict equality also fails on an extra key or a missing `undefined` one. So `pending_prompts`
  // must be gone, and the empty pin for `small` must still carry `reasoningEffort: undefined`. The
  // role `observer` is filtered out without costing the participant its place, and
  // `lastTransitionAt` is taken from `updated_at`.
  expect(VThreadSchema.parse(wire)).toStrictEqual({
    id: `${ID}1`,
    status: 'suspended',
    title: 'Tests',
    prompt: 'Fix the test',
    updatedAt: AT,
    lastInteractionAt: '2026-03-01T09:00:00.000Z',
    lastTransitionAt: AT,
    suspendedReason: 'awaiting_approval',
    kind: 'subagent',
    parentThreadId: `${ID}2`,
    agentName: 'Scout',
    subagentProfile: 'fast_search',
    projectId: `${ID}3`,
    workspaceId: `${ID}4`,
    modelId: 'large',
    modelAuto: true,
    enableThinking: false,
    reasoningEffort: 'high',
    reasoningByModel: {
      large: { enableThinking: true, reasoningEffort: 'low', reasoningPro: true },
      small: { enableThinking: false, reasoningEffort: undefined, reasoningPro: false },
    },
    participants: [{ deviceId: `${ID}5`, roles: ['messages', 'tools'], workdir: '/code' }],
    messageCount: 3,
    archived: true,
    deleteAfter: '2026-04-01T00:00:00.000Z',
    createdAt: '2026-02-01T00:00:00.000Z',
    completedAt: '2026-03-01T00:00:00.000Z',
  });
});

test('an old snapshot reads with defaults, and says nothing about reasoning', () => {
  const thread = VThreadSchema.parse(core);
  expect(thread).toMatchObject({
    status: 'unknown',
    title: null,
    lastInteractionAt: AT,
    suspendedReason: null,
    kind: 'interactive',
    participants: [],
    messageCount: 0,
    archived: false,
    deleteAfter: null,
    createdAt: null,
    completedAt: null,
  });
  // Undefined, unlike null, tells whoever merges the record to keep the stored value. A default
  // here would overwrite the user's choice with each old snapshot.
  expect(thread.enableThinking).toBeUndefined();
  expect(thread.reasoningEffort).toBeUndefined();
  expect(thread.reasoningByModel).toBeUndefined();
  expect(VThreadSchema.parse({ ...core, reasoning_effort: null }).reasoningEffort).toBeNull();
});

test('a title is never so long that it would hold the window', () => {
  // Six characters 200,000 times make 1,200,000, of which the first 2000 stay. The record is cut,
  // not refused.
  expect(VThreadSchema.parse({ ...core, title: 'a log '.repeat(200_000) }).title).toHaveLength(2000);
});

// The `failed` row has a reason that would call for attention, and shows that the reason counts
// only while the thread is suspended. Unknown words turn into `unknown`, which is neither active
// nor terminal and asks nothing of the user.
test.each([
  { status: 'pending', reason: null, active: true, terminal: false, attention: false },
  { status: 'running', reason: null, active: true, terminal: false, attention: false },
  { status: 'suspended', reason: 'awaiting_user_input', active: false, terminal: false, attention: true },
  { status: 'suspended', reason: 'sleeping', active: false, terminal: false, attention: false },
  { status: 'suspended', reason: 'from_a_newer_gateway', active: false, terminal: false, attention: false },
  { status: 'failed', reason: 'awaiting_approval', active: false, terminal: true, attention: false },
  { status: 'from_a_newer_gateway', reason: null, active: false, terminal: false, attention: false },
])('a thread that is $status ($reason)', ({ status, reason, ...expected }) => {
  const thread = VThreadSchema.parse({ ...core, status, suspended_reason: reason });
  // Compared with the parsed word, not the raw one, because the last row's status reads as
  // `unknown`.
  expect(thread.status).toBe(parseThreadStatus(status));
  expect({
    active: isThreadStatusActive(thread.status),
    terminal: isThreadStatusTerminal(thread.status),
    attention: isThreadNeedsAttention(thread.status, thread.suspendedReason),
  }).toEqual(expected);
});
