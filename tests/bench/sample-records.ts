// Records as the gateway sends them, of the sizes that a busy account has.

const MODELS = ['swift', 'deep'];
const WORDS =
  'the test fails because cache keys are built before settings load so every worker reads an old value from disk'.split(
    ' ',
  );

/** Returns the same text for the same number, so that runs can be compared. */
function words(seed: number, count: number) {
  // With 20 words to pick from, `words(1, 3)` takes numbers 7, 8 and 11, "built before so". Seeds
  // that are 20 apart give the same text, so it can't serve as a key.
  return Array.from({ length: count }, (_, i) => WORDS[(seed * 7 + i * i) % WORDS.length]).join(' ');
}

function uuid(kind: number, n: number) {
  // The first group holds the kind and the last one the number, both in hexadecimal: `uuid(2,
  // 255)` ends in `0000000000ff`. Kinds are 1 for threads, 2 for projects, 3 for workspaces, 4 for
  // devices and 5 for events, so records can refer to each other without a lookup.
  return `${kind.toString(16).padStart(8, '0')}-0000-4000-8000-${n.toString(16).padStart(12, '0')}`;
}

function instant(n: number) {
  // Counts minutes from a fixed start instead of the clock, so a higher number is later and each
  // run gets the same times.
  return new Date(Date.UTC(2026, 0, 1) + n * 60_000).toISOString();
}

/**
 * Threads and workspaces take their project as the remainder by this number, so each one belongs
 * to a project that `projectRecords` returns.
 */
const PROJECTS = 50;

export function projectRecords() {
  return Array.from({ length: PROJECTS }, (_, n) => ({
    id: uuid(2, n),
    name: words(n, 2),
    icon: null,
    description: words(n, 8),
    instructions: null,
    devices: [{ device_id: uuid(4, 0), workdir: '~/work' }],
    created_at: instant(n),
    updated_at: instant(n),
  }));
}

/** Returns a workspace for each thread of `threadRecords`. */
export function workspaceRecords(count: number) {
  // Workspace 53 is in project 3, as is thread 53, which names this workspace. Changing the rule
  // in one place would break the match.
  return Array.from({ length: count }, (_, n) => ({
    id: uuid(3, n),
    project_id: uuid(2, n % PROJECTS),
    title: null,
    status: 'active',
    device_workdirs: {},
    current_device_id: uuid(4, n % 3),
    pinned_at: null,
    delete_after: null,
    updated_at: instant(n + 5),
  }));
}

export function threadRecords(count: number) {
  // Sizes vary with the number: prompts have 10 to 49 words, and one thread of 50 is running.
  return Array.from({ length: count }, (_, n) => ({
    id: uuid(1, n),
    status: n % 50 === 0 ? 'running' : 'completed',
    suspended_reason: null,
    title: words(n, 6),
    prompt: words(n, 10 + (n % 40)),
    kind: 'interactive',
    parent_task_id: null,
    agent_name: null,
    subagent_profile: null,
    project_id: uuid(2, n % PROJECTS),
    workspace_id: uuid(3, n),
    model_id: MODELS[n % 2],
    model_auto: n % 3 === 0,
    enable_thinking: true,
    reasoning_effort: 'medium',
    reasoning_by_model: { deep: { enable_thinking: true, reasoning_effort: 'medium', reasoning_pro: false } },
    participants: [{ device_id: uuid(4, n % 3), roles: ['messages', 'tools'], workdir: null }],
    message_count: n % 30,
    archived: false,
    delete_after: null,
    created_at: instant(n),
    completed_at: instant(n + 5),
    last_interaction_at: instant(n + 5),
    updated_at: instant(n + 5),
  }));
}

/**
 * Names just the field that callers may rely on; the events themselves carry all that
 * `historyEvents` puts in.
 */
export interface SampleEvent {
  seq: number;
}

export type SampleTool = [name: string, input: object, resultMetadata: object];

/**
 * Odd numbers run a command and even ones read a file, so both kinds of result alternate in a log.
 */
const commandOrFile = (n: number): SampleTool =>
  n % 2
    ? ['bash', { command: `npm test -- ${words(n, 3)}` }, bashResult(words(n, 80))]
    : ['read_file', { path: `src/${words(n, 1)}.ts` }, fileResult(`/home/ada/shop/src/${n}.ts`)];

/** Returns the log of a long thread. In each turn, the agent runs `steps` tools one after another. */
export function historyEvents(count: number, steps = 6, toolOf = commandOrFile): SampleEvent[] {
  const events: SampleEvent[] = [];
  // Numbers follow the array's length, so they start at 1 without gaps. The returned id lets a
  // later event name this one as its parent.
  const add = (type: string, actor: object, payload: object, parent: string | null = null) => {
    const seq = events.length + 1;
    const event_id = uuid(5, seq);
    const event = {
      type,
      durable: true,
      event_id,
      seq,
      schema_version: 1,
      timestamp: instant(seq),
      parent_event_id: parent,
      provenance: { ...actor, causation_id: null },
      payload,
    };
    events.push(event);
    return event_id;
  };
  const user = { actor: 'user', sender_device_id: uuid(4, 1) };
  const agent = { actor: 'agent' };
  const system = { actor: 'system' };
  const say = (text: string) =>
    add('agent.message', agent, {
      text,
      api_message_id: `msg_${events.length}`,
      tokens: { input: 12_000, output: 300, cache_read: 11_000, cache_creation: 400 },
      model_id: 'deep',
    });

  // The length is checked between turns, so the last turn may go too far and is cut off below. A
  // turn of 6 steps has 28 events: for 100 events, 4 turns make 112, and the log can end in the
  // middle of a turn.
  for (let turn = 0; events.length < count; turn++) {
    add('user.message', user, { text: words(turn, 30), attachments: [], images: [] });
    add('task.transitioned', system, { from_status: 'completed', to_status: 'running', reason: null });
    for (let step = 0; step < steps; step++) {
      // Counts steps through the whole log, which keeps the ids of the calls distinct across
      // turns.
      const n = turn * steps + step;
      const tool_use_id = `call_${n}`;
      const [tool_name, input, result_metadata] = toolOf(n);
      const message = say(words(n, 25));
      // The call has the message before it as its parent, while its dispatch and its result are
      // tied to it by `tool_use_id`.
      add('agent.tool_calls', agent, { tool_uses: [{ tool_use_id, tool_name, input }] }, message);
      add('tool.dispatched', system, { tool_use_id, target: { type: 'single', device_id: uuid(4, 1) } });
      add('tool.completed', system, {
        tool_use_id,
        is_error: false,
        outcome: 'success',
        result: words(n, 80 + (n % 5) * 80),
        result_metadata,
      });
    }
    say(words(turn, 120));
    add('task.transitioned', system, { from_status: 'running', to_status: 'completed', result_status: 'success' });
  }
  return events.slice(0, count);
}

/**
 * Returns a log for this many rows of a transcript. Each turn has a row for the user's message, one for each step, and
 * one for its end.
 */
export function rowEvents(rows: number, turns: number): SampleEvent[] {
  // Two rows of each turn aren't steps. For 80 rows in 10 turns this gives 6 steps and 10 × 28 =
  // 280 events, which end exactly with a turn. The rows must be a multiple of the turns, or the
  // steps become a fraction and the counts no longer fit.
  const steps = rows / turns - 2;
  return historyEvents(turns * (4 * steps + 4), steps);
}

function bashResult(stdout: string) {
  return {
    type: 'bash',
    exit_code: 0,
    output_truncated: false,
    duration_ms: 1200,
    stdout,
    stderr: '',
    stdout_total_bytes: stdout.length,
    stderr_total_bytes: 0,
  };
}

function fileResult(path: string) {
  return { type: 'file_read', device_id: uuid(4, 1), path, read_token: 'v1' };
}

/** Returns the entries of a folder as a device lists them. */
export function folderEntries(count: number) {
  // The number in the file name keeps paths distinct where the words repeat: entry 1 is
  // `src/built/before-1.ts`. Times are milliseconds multiplied up to nanoseconds, and entry 0 is
  // an empty symbolic link.
  return Array.from({ length: count }, (_, n) => ({
    path: `src/${words(n, 2).replace(' ', '/')}-${n}.ts`,
    is_symlink: n % 100 === 0,
    file_type: 'file',
    mtime_ns: Date.parse(instant(n)) * 1e6,
    size_bytes: n * 13,
  }));
}
