/*
 * Describes made-up tool calls as a small story about a trail map, grouped by subject, each group
 * with a sentence that says why its calls are made. Groups that need nothing from outside are
 * constants, whereas groups whose calls point to a thread, a subagent or a picture are functions
 * of Findings. The function at the end calls these with the findings it gets and returns all
 * groups in a fixed order. Nothing here runs a tool: the calls are plain data, and the constants
 * are the same objects each time, so callers must not change them.
 */
import type { BlobRef } from '../resources/blobs';
import type { JsonObject } from '../server/fields';

/** A tool call with a made-up result. The agent doesn't carry it out. */
export interface PlayedCall {
  name: string;
  input: JsonObject;
  /**
   * Several calls below leave this out, so whoever reads a call has to cope with undefined.
   */
  result?: string;
  /**
   * Structured details beside the text result. In the calls below it has a "type" that tells which
   * other fields to expect.
   */
  metadata?: object;
  /** Where the call seems to run. Without it, that is the gateway. */
  runs?: 'on the device' | 'between devices';
}

/** Things that exist, so that users can open them from the results. */
export interface Findings {
  /** A thread and its project, for paths that name them. */
  thread: { id: string; projectId: string | null };
  /**
   * The key is required though the value may be undefined, so a caller has to state that there is
   * no subagent. The calls for helpers then go without metadata.
   */
  subagentId: string | undefined;
  /**
   * Used in two ways: whole in the metadata of blob calls, and by its blob_id in their input.
   */
  picture: BlobRef;
}

/**
 * One step of the story: a sentence in the agent's voice and the calls that follow from it.
 */
export interface Subject {
  why: string;
  calls: readonly PlayedCall[];
}

/**
 * Builds a call that runs on the device. Metadata that isn't given stays as a key with the value
 * undefined, while a result that isn't given becomes "Done.".
 */
const onDevice = (name: string, input: JsonObject, result = 'Done.', metadata?: object): PlayedCall => ({
  name,
  input,
  result,
  metadata,
  runs: 'on the device',
});

/**
 * Uses the same output twice, as the text result and as stdout in the metadata, so that the two
 * can't differ. The exit code is fixed at 0, so this can only play commands that succeed.
 */
const bash = (command: string, stdout: string): PlayedCall => {
  const totals = { stdout_total_bytes: stdout.length, stderr_total_bytes: 0 };
  const output = { exit_code: 0, output_truncated: false, duration_ms: 1840, stdout, stderr: '', ...totals };
  return onDevice('bash', { command }, stdout, { type: 'bash', ...output });
};

/**
 * Shared by the calls that find, read, edit and report this file, so that they tell of the same
 * one.
 */
const drawTrails = 'src/map/draw-trails.ts';

/**
 * Looks at files without changing the code. The copy is written out in full because onDevice would
 * mark it as running on the device, and this one runs between two.
 */
export const files: Subject = {
  why: 'I look at how the map is drawn.',
  calls: [
    onDevice('set_workdir', { path: '~/trail-map' }),
    onDevice('list_files', { path: 'src/map' }, 'draw-trails.ts\ntiles.ts'),
    onDevice('glob', { pattern: '**/*.test.ts', path: 'src' }, 'src/map/tiles.test.ts'),
    onDevice('grep', { pattern: 'drawTrails\\(', path: 'src' }, `${drawTrails}:12: export function drawTrails(`),
    onDevice('search_files', { query: 'trails in view', path: 'docs' }, 'docs/map.md'),
    onDevice('read_file', { path: drawTrails }, 'export function drawTrails() {}'),
    {
      name: 'copy_file',
      input: { source: 'public/map.json', destination: '~/backup/map.json' },
      result: 'Copied.',
      runs: 'between devices',
    },
    onDevice('delete_file', { path: 'public/map-old.json' }, 'Deleted.'),
  ],
};

/**
 * The calls fit each other and should be changed together: the edit and the new file are the two
 * entries that "git status" lists, as " M" and "??", and the test output adds up, with 12 and 5
 * tests making 17. Its escape sequences switch to green and back, as a terminal program would
 * print them.
 */
export const changes: Subject = {
  why: 'Only the trails in view need to be drawn.',
  calls: [
    onDevice(
      'edit_file',
      {
        path: drawTrails,
        old_string: '  for (const trail of trails) {\n    map.draw(trail);\n  }\n',
        new_string:
          '  const { bounds } = map;\n  for (const trail of trails) {\n    if (bounds.intersects(trail.bounds)) map.draw(trail);\n  }\n',
      },
      'Edited.',
      { type: 'edit_file', start_line: 14, replacements: 1, path: drawTrails },
    ),
    onDevice(
      'write_file',
      {
        path: 'src/map/bounds.ts',
        content:
          'export interface Bounds {\n  west: number;\n  east: number;\n}\n\nexport const isWithin = (x: number, { west, east }: Bounds) => x >= west && x <= east;\n',
      },
      'Written.',
    ),
    bash(
      'npm test -- --run src/map',
      '\u001b[32m✓\u001b[39m src/map/tiles.test.ts (12 tests)\n\u001b[32m✓\u001b[39m src/map/draw-trails.test.ts (5 tests)\n\n17 tests passed\n',
    ),
    onDevice('execute_command', { command: 'git status --short' }, ' M src/map/draw-trails.ts\n?? src/map/bounds.ts\n'),
  ],
};

/**
 * Covers full and sparse results alike: the last search result has no highlights, and the second
 * page has an empty title and an error where the first has a snippet. The calls don't say where
 * they run, which means the gateway.
 */
const web: Subject = {
  why: 'How do others do it?',
  calls: [
    {
      name: 'web_search',
      input: { query: 'draw only visible map features' },
      result: 'Three results.',
      metadata: {
        type: 'web_search',
        query: 'draw only visible map features',
        results: [
          { title: 'Culling by bounds', url: 'https://example.com/culling', highlights: ['Skip what cannot be seen.'] },
          { title: 'An index for boxes', url: 'https://example.org/index', highlights: ['Finds boxes that overlap.'] },
          { title: 'Maps on phones', url: 'https://example.net/phones', highlights: [] },
        ],
      },
    },
    {
      name: 'web_fetch',
      input: { urls: ['https://example.com/culling', 'https://example.org/gone'] },
      result: 'Skip what cannot be seen.',
      metadata: {
        type: 'web_fetch',
        pages: [
          { title: 'Culling by bounds', url: 'https://example.com/culling', snippet: 'Skip what cannot be seen.' },
          { title: '', url: 'https://example.org/gone', error: 'This page is gone.' },
        ],
      },
    },
  ],
};

const memory: Subject = {
  why: 'Did we talk about that before?',
  calls: [
    { name: 'list_files', input: { path: 'memory://' }, result: 'map.md' },
    { name: 'grep', input: { path: 'memory://', pattern: 'phone' }, result: 'map.md' },
    { name: 'read_file', input: { path: 'memory://map.md' }, result: 'Phones are slow.' },
    { name: 'edit_file', input: { path: 'memory://map.md', old_string: 'slow', new_string: 'slow with many trails' } },
    { name: 'write_file', input: { path: 'memory://trails.md', content: 'There are 2314 trails.' } },
    { name: 'delete_file', input: { path: 'memory://old.md' } },
  ],
};

/**
 * The paths are made up, but the ids in the metadata come from the findings.
 */
const threads = ({ thread }: Findings): Subject => {
  const metadata = { type: 'thread_vfs', task_id: thread.id, project_id: thread.projectId };
  // For calls that concern the project as a whole: task_id is null, whereas the call that reads a
  // single trace uses the metadata with the thread's id.
  const inProject = { type: 'thread_vfs', task_id: null, project_id: thread.projectId };
  const project = 'threads://projects/trail-map';
  return {
    why: 'I look into our other threads.',
    calls: [
      { name: 'list_files', input: { path: 'threads://' }, result: 'projects' },
      { name: 'list_files', input: { path: project }, result: 'slow-map', metadata: inProject },
      { name: 'glob', input: { path: project, pattern: '**/trace.jsonl' }, result: 'slow-map', metadata: inProject },
      { name: 'grep', input: { path: project, pattern: 'phone' }, result: 'slow-map', metadata: inProject },
      { name: 'read_file', input: { path: `${project}/slow-map/trace.jsonl` }, result: '…', metadata },
      { name: 'list_threads', input: { project: 'Trail map' } },
      { name: 'search_threads', input: { query: 'slow on phones' } },
      { name: 'read_thread', input: { thread: 'slow-map' } },
    ],
  };
};

/**
 * Plays the agent's dealings with other agents, from sending one out to handing back a result.
 */
const helpers = ({ subagentId }: Findings): Subject => {
  // Without a subagent this is a falsy value instead of an object, and spreading "metadata && {
  // metadata }" below then adds no key at all.
  const metadata = subagentId && { type: 'spawn_agent', child_task_id: subagentId, agent_name: 'scout' };
  return {
    why: 'Others can help with that.',
    calls: [
      {
        name: 'spawn_agent',
        input: { name: 'scout', title: 'Where are trails drawn?', prompt: 'Find all places.' },
        ...(metadata && { metadata }),
      },
      {
        name: 'fast_search',
        input: { query: 'Which tests draw a map?' },
        ...(metadata && { metadata }),
      },
      { name: 'message_agent', input: { handle: 'scout', message: 'Look into the tests, too.' } },
      { name: 'check_agent', input: { handle: 'scout' } },
      { name: 'cancel_agent', input: { handle: 'scout' } },
      { name: 'report_back', input: { files: [drawTrails, 'src/map/tiles.ts'] } },
      { name: 'submit_result', input: { result: 'There is one.' } },
      { name: 'escalate', input: { reason: 'This needs a larger model.' } },
    ],
  };
};

/**
 * The first two calls show both forms of "when": a delay, where 5400 seconds are an hour and a
 * half, and a cron expression, which here means Mondays at 9:00. Likewise, cancel_trigger appears
 * with two kinds of handle.
 */
const later: Subject = {
  why: 'The rest can wait.',
  calls: [
    { name: 'schedule', input: { title: 'Look at the figures', when: { after_seconds: 5400 } } },
    { name: 'schedule', input: { title: 'Weekly look', when: { cron: '0 9 * * 1' } } },
    { name: 'schedule_job', input: { title: 'Measure the map', command: 'npm run measure', every: '1 day' } },
    { name: 'list_triggers', input: {} },
    { name: 'cancel_trigger', input: { handle: 'timer-1' } },
    { name: 'cancel_trigger', input: { handle: 'auto-1' } },
    { name: 'spawn_job', input: { args: { command: 'npm run preview' } }, runs: 'on the device' },
    { name: 'list_jobs', input: {} },
    { name: 'check_job', input: { handle: 'preview' } },
    { name: 'cancel_job', input: { handle: 'preview' } },
    { name: 'list_clients', input: {} },
    { name: 'wait_for_device', input: { device: 'worker', timeout_seconds: 120 } },
    { name: 'sleep', input: { duration_seconds: 45 } },
    { name: 'set_goal', input: { objective: 'The map is there within a second' } },
  ],
};

/**
 * Follows one picture from being stored to being copied into the project and opened there.
 */
const attachments = ({ picture }: Findings): Subject => {
  const { blob_id } = picture;
  // The list holds the whole reference, while the inputs below need only its id.
  const metadata = { type: 'blob', blobs: [picture] };
  return {
    why: 'Here is what I have drawn.',
    calls: [
      onDevice('create_blob', { path: 'out/coast.svg' }, 'Stored.', metadata),
      { name: 'list_blobs', input: {} },
      { name: 'read_blob', input: { blob_id }, result: '<svg/>', metadata },
      onDevice('copy_blob', { blob_id, destination: 'public/coast.svg' }),
      { name: 'open', input: { reference: 'public/coast.svg' } },
      { name: 'link', input: { reference: '⟦github:example/trail-map#42⟧' }, result: '⟦github:example/trail-map#42⟧' },
    ],
  };
};

/**
 * Calls a tool of an integration in both ways, directly by its long name and wrapped in call_tool
 * with the name as an argument. The last call is the one of an unknown tool.
 */
const services: Subject = {
  why: 'Is there an issue for it?',
  calls: [
    { name: 'find_integration', input: { query: 'github' } },
    { name: 'connect_integration', input: { slug: 'github' } },
    { name: 'search_tools', input: { capability_name: 'github', query: 'issues' } },
    { name: 'mcp_github_list_issues', input: { repository: 'example/trail-map' }, result: '[]' },
    {
      name: 'call_tool',
      input: { tool_name: 'mcp_linear_create_issue', args: { title: 'Draw fewer trails' } },
      result: 'MAP-18',
    },
    { name: 'water_the_plants', input: { room: 'Office' } },
  ],
};

/**
 * Answers belong to questions by position: "Grey" is one of the options of the first, and the
 * second has no options, so its answer is free text. The result joins the same answers with line
 * breaks, the form that answerQuestions produces, so change both places together.
 */
const questions: Subject = {
  why: 'One thing is open.',
  calls: [
    {
      name: 'ask_user',
      input: {
        questions: [
          { question: 'Which colour should closed trails have?', options: [{ label: 'Red' }, { label: 'Grey' }] },
          { question: 'What stands beside them?', options: null },
        ],
      },
      result: 'Grey\nThe date on which they open again',
      metadata: { type: 'ask_user', answers: ['Grey', 'The date on which they open again'] },
    },
  ],
};

/** Returns at least one call of every tool that clients know, and one of an unknown tool. */
export const everySubject = (findings: Findings): Subject[] => [
  files,
  changes,
  web,
  memory,
  threads(findings),
  helpers(findings),
  later,
  attachments(findings),
  services,
  questions,
];
