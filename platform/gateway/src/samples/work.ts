/*
 * Holds plain constants and their types; nothing here runs a command or writes a record. A thread
 * contains exchanges, an exchange contains the agent's parts, and a part may carry tool calls,
 * which in turn can start a job, a timer, an automation or a subagent with a talk of its own.
 * Threads, runs and timers are placed in time by numbers of hours, not by dates. The constants
 * refer to each other by text alone, such as a project's name or a note's path, so a renamed entry
 * has to be changed wherever it is mentioned.
 */
import type { Goal } from '../resources/goals';
import type { Question } from '../resources/prompts';
import type { Thresholds } from '../resources/triggers';
import type { JsonObject } from '../server/fields';

/** The sample data of a new gateway: a second computer, and what its owner and the agent have done there. */

interface SampleProject {
  /**
   * Doubles as the key by which threads and notes refer to the project, so two projects of the
   * same name could not be told apart.
   */
  name: string;
  icon: string;
  description: string;
  /**
   * Only 'Trail map' has some. The other projects leave the field out instead of giving an empty
   * text.
   */
  instructions?: string;
  /**
   * The `~` is plain text here. A shell expands it, but Node's file functions don't, so it has to
   * be resolved before the path is used with them.
   */
  workdir: string;
}

/** A thread's whole story: what was said and done, and its present state. */
export interface SampleThread {
  title: string;
  /** The index of its owner. Without it, both people have such a thread. */
  person?: 0 | 1;
  /**
   * The `name` of an entry in `projects`. It is typed as a plain string, so the compiler accepts a
   * misspelt one. A thread may go without a project, as 'A name for the cat' does. Threads in
   * `beside` state theirs again, since nothing here hands it down from the outer thread.
   */
  project?: string;
  /**
   * An age stays right whenever the data is read, where a fixed date would grow old. Fractions are
   * allowed: 1.5 means 90 minutes. A thread in `beside` has a smaller number than the thread that
   * holds it (2 against 3, 690 against 700), because it began later.
   */
  hoursAgo: number;
  /**
   * In the order in which things were said. The end has to fit `outcome`: the cancelled thread
   * breaks off in the middle of a sentence, and the one that waits for the laptop ends by saying
   * so.
   */
  talk: readonly Exchange[];
  /** Without it, the thread is completed. */
  outcome?: Outcome;
  /**
   * The type is `true` and not `boolean`: a thread without the mark leaves the field out, and
   * `false` doesn't compile. `isPinned` and `isArchived` work the same way.
   */
  isUnread?: true;
  isPinned?: true;
  /**
   * Says nothing about how the thread ended; that is left to `outcome`. Each thread carries its
   * own mark: 'Ask for an earlier date' has none, although the thread that holds it is archived.
   */
  isArchived?: true;
  /**
   * The form of `key` and the fields of `data` depend on `kind`: 'github_pr' has a repository with
   * a number, 'linear' a key such as 'MAP-17', and 'url' the address itself. The type doesn't
   * check that they fit together. A key that the talk cites as well, like the pull request with
   * number 42 in the first thread, must be spelled the same in both places.
   */
  links?: readonly { kind: string; key: string; role: string; data: JsonObject }[];
  /**
   * `Pick` ties these fields to `Goal`, so renaming one there stops this from compiling. The texts
   * must agree with each other and with the talk: 1.6, 1.7 and 1.6 seconds bear out both the
   * objective of under two seconds and the result 'From 5.1 to 1.6 seconds'.
   */
  goal?: Pick<Goal, 'objective' | 'success_conditions' | 'last_eval_rationale' | 'result_summary'>;
  /** Threads that were started in the same workspace. */
  beside?: readonly SampleThread[];
}

/**
 * One message of the user, with all that the agent said and did before the user's next message.
 */
export interface Exchange {
  user: string;
  /**
   * The parts in their order. A plain string is text without calls; the object form is text that
   * announces the calls it holds. The list may end with calls, as in 'Print the price list', where
   * no closing words follow the failed one.
   */
  agent: readonly (string | { text: string; calls: readonly SampleCall[] })[];
}

/**
 * A tool call whose result is already written down. `job`, `timer`, `automation` and `subagent`
 * describe what it set going besides. The type would allow several of them at once, but no sample
 * call has more than one.
 */
export interface SampleCall {
  tool: string;
  /**
   * Repeats facts that also stand in the effects below: 'npm test' is in `input.command` and in
   * `job.command`, 'scout' in `input.name` and in `subagent.name`. Nothing keeps such copies
   * equal, so change them together.
   */
  input: JsonObject;
  /**
   * For a command in the background, this is only the notice that it runs; what it prints is in
   * `job.output`. The 'schedule_job' call has no result at all, so readers must expect
   * `undefined`.
   */
  result?: string;
  /**
   * Its own `type` tells which fields it has, and that isn't bound to the tool: of two 'bash'
   * calls, the measurement has type 'bash' with an exit code and `stdout`, the `du` call just
   * 'string'. The `stdout` repeats `result` to the letter. In the 'edit_file' call, `start_line`
   * is 2 because the replaced text is the second line of what 'read_file' returned earlier.
   */
  metadata?: JsonObject;
  /**
   * Marks this call alone. The printer thread therefore states its failure twice: here, and in
   * `outcome` with an error for the whole thread.
   */
  failed?: true;
  /** What the call has started. */
  job?: SampleJob;
  /**
   * `inHours` counts forward, unlike `hoursAgo`; ten days are written as 10 * 24, which is 240.
   * `note` may be null but can't be left out.
   */
  timer?: { title: string; note: string | null; inHours: number };
  automation?: SampleAutomation;
  /**
   * The talk has the same type as a thread's, so a subagent's calls can start further subagents.
   * Its first `user` text is the prompt from `input`, and the call's `result` is a shorter form of
   * its answer: that map and print view both call `drawTrails` is only said in the subagent's own
   * talk.
   */
  subagent?: { name: string; title: string; talk: readonly Exchange[] };
}

/**
 * A command that is repeated at a fixed interval, together with the runs it has already had, the
 * oldest first.
 */
export interface SampleAutomation {
  handle: string;
  title: string;
  /**
   * Stands in each run again, because a run is a complete `SampleJob` with a command of its own.
   */
  command: string;
  /**
   * An instruction in words, which no code here evaluates. The sample runs fit it: the first
   * counted 212 loaves, not fewer than 50, and so has no `report`.
   */
  note: string | null;
  /**
   * The runs have to keep to this interval. In 'Weekly figures' it is 7 * 24 = 168 hours: the
   * thread is 360 hours old, the first run 360 - 168 = 192 (8 * 24), and the second 192 - 168 =
   * 24. When one of these numbers changes, the others must follow.
   */
  everyHours: number;
  /** `report` is the agent's message after a run that woke it. */
  runs: readonly (SampleJob & { hoursAgo: number; report?: string })[];
}

/** A job. Without an exit code, it is still running. */
export interface SampleJob {
  /**
   * Different for each job in the samples, also among the runs of one automation: 'figures-1' and
   * 'figures-2' belong to 'weekly-figures'. The `result` of a background call quotes it, and must
   * use the same spelling.
   */
  handle: string;
  command: string;
  /**
   * Pieces in the order in which they were printed. Each brings its own line breaks, also a
   * leading one where an empty line should come before it, so joining them with further breaks
   * would add empty lines.
   */
  output: readonly string[];
  /**
   * A rough length: 'map-tests' has 2, while its output speaks of 1 min 52 s. It is required for a
   * running job too; 'preview' has 1.
   */
  minutes: number;
  /**
   * Compare it with `undefined` and don't test whether it is truthy: 0 means success, and
   * 'map-tests', which ended with 0, would otherwise pass for a running job like 'preview'.
   */
  exitCode?: number;
  /** The amount of new output that wakes the thread. */
  watch?: Thresholds;
}

/**
 * `status` decides which other fields exist, and TypeScript narrows by it. Completion has no
 * member of its own, so `undefined` must be handled before `status` is read. The two kinds of
 * question have the same shape and differ only in whom they are put to. Each status occurs at
 * least once in `threads`.
 */
export type Outcome =
  | { status: 'cancelled' }
  | { status: 'failed'; error: string }
  | { status: 'waiting for the laptop'; note: string }
  | { status: 'asks'; question: Question }
  | { status: 'asks the other person'; question: Question }
  | { status: 'wants to use a tool'; tool: string; input: JsonObject };

/**
 * `as const` keeps the exact words as types, so 'linux' also fits where only certain words are
 * accepted. The `device_id` is fixed and not generated, so whoever uses this constant means the
 * same device. A project's folder need not lie within `default_workdir`: that of 'New flat' is
 * under `~/documents`.
 */
export const laptop = {
  device_id: '5b1f6f0e-93c4-4f0b-8a56-2f6f3d1c7e10',
  slug: 'kitchen-laptop',
  hostname: 'kitchen-laptop',
  os: 'linux',
  form_factor: 'laptop',
  friendly_name: 'Kitchen laptop',
  default_workdir: '~/projects',
} as const;

/**
 * Each of these projects has threads, and 'Trail map' has a note as well. Removing one leaves
 * their references without a target, which the compiler doesn't report.
 */
export const projects: readonly SampleProject[] = [
  {
    name: 'Trail map',
    icon: 'map',
    description: 'A website that shows which hiking trails are open.',
    instructions: 'Use plain words in everything that hikers read. Run the tests before you call something done.',
    workdir: '~/projects/trail-map',
  },
  {
    name: 'Bakery orders',
    icon: 'store',
    description: 'The order book of the bakery on the corner, and its weekly figures.',
    workdir: '~/projects/bakery',
  },
  {
    name: 'New flat',
    icon: 'house',
    description: 'Everything about the move.',
    workdir: '~/documents/new-flat',
  },
];

/**
 * `description` and `tags` stand twice, as fields and in the head of `content`, and have to be
 * changed together; `cues` are only a field. The `---` follows the opening backtick directly, and
 * the lines aren't indented, because a template literal keeps each space and line break and the
 * head must begin the text. The release note links to the other note by its `path`, so that path
 * can't change alone.
 */
export const notes = [
  {
    path: 'people/how-we-work.md',
    project: null,
    description: 'How answers should look',
    tags: ['style'],
    cues: ['answer', 'summary'],
    content: `---
description: How answers should look
tags: [style]
---

- Short answers first, reasons after.
- Dates as 3 May, never 05/03.
- Ask before anything is sent to other people.
`,
  },
  {
    path: 'trail-map/releases.md',
    project: 'Trail map',
    description: 'How a release of the trail map is made',
    tags: ['release', 'checklist'],
    cues: ['release', 'publish', 'version'],
    content: `---
description: How a release of the trail map is made
tags: [release, checklist]
---

1. Tests pass on the main branch.
2. \`npm run build\`, then look at the map of the north side: it is the largest.
3. Publish before noon. Hikers look at it in the evening.
4. Tell the others, and mind [how we work](memory://people/how-we-work.md).
`,
  },
] as const;

/**
 * Not sorted by age: 'Clean up old order files', 1 hour old, comes after 'Weekly figures', 360
 * hours old. Whoever needs the latest first must sort by `hoursAgo`. The two threads that ask the
 * other person are the only ones with a `person`, one for each index, so that both people have
 * asked something. Longer answers are template literals that continue at the left margin, since
 * indentation would become part of their Markdown.
 */
export const threads: readonly SampleThread[] = [
  {
    title: 'Why is the map slow on phones?',
    project: 'Trail map',
    hoursAgo: 3,
    isUnread: true,
    isPinned: true,
    links: [
      {
        kind: 'github_pr',
        key: 'example/trail-map#42',
        role: 'created',
        data: { title: 'Draw only the trails in view', state: 'open', draft: false, merged: false },
      },
      { kind: 'url', key: 'https://example.com/trail-map/speed', role: 'mentioned', data: { title: 'Speed report' } },
    ],
    talk: [
      {
        user: 'The map takes ages on my phone. Can you find out why?',
        agent: [
          {
            text: 'I will measure first, and then look at what is drawn.',
            calls: [
              {
                tool: 'bash',
                input: { command: 'npm run measure -- --device phone' },
                result: 'first map: 4.8 s\ntrails drawn: 2,314\ntrails in view: 61\n',
                metadata: {
                  type: 'bash',
                  exit_code: 0,
                  output_truncated: false,
                  duration_ms: 9200,
                  stdout: 'first map: 4.8 s\ntrails drawn: 2,314\ntrails in view: 61\n',
                },
              },
              {
                tool: 'spawn_agent',
                input: { name: 'scout', prompt: 'Find every place that draws trails.' },
                result: 'There is one: drawTrails in src/map/draw-trails.ts.',
                subagent: {
                  name: 'scout',
                  title: 'Where are trails drawn?',
                  talk: [
                    {
                      user: 'Find every place that draws trails.',
                      agent: [
                        'There is one: `drawTrails` in `src/map/draw-trails.ts`. Map and print view both call it.',
                      ],
                    },
                  ],
                },
              },
              {
                tool: 'read_file',
                input: { path: 'src/map/draw-trails.ts' },
                result:
                  'export function drawTrails(map, trails) {\n  for (const trail of trails) map.draw(trail);\n}\n',
                metadata: { type: 'string' },
              },
            ],
          },
          `Every trail is drawn, though only those in view can be seen:

| | now | possible |
|---|---|---|
| trails drawn | 2,314 | 61 |
| first map | 4.8 s | about 0.6 s |

Shall I change it so that only the trails in view are drawn?`,
        ],
      },
      {
        user: 'Yes please.',
        agent: [
          {
            text: 'Here is the change.',
            calls: [
              {
                tool: 'edit_file',
                input: {
                  path: 'src/map/draw-trails.ts',
                  old_string: '  for (const trail of trails) map.draw(trail);',
                  new_string: '  for (const trail of trails) if (map.shows(trail.bounds)) map.draw(trail);',
                },
                result: 'Edited src/map/draw-trails.ts',
                metadata: { type: 'edit_file', start_line: 2, replacements: 1, path: 'src/map/draw-trails.ts' },
              },
              {
                tool: 'bash',
                input: { command: 'npm test', background: true },
                result: 'Runs in the background as "map-tests".',
                job: {
                  handle: 'map-tests',
                  command: 'npm test',
                  minutes: 2,
                  exitCode: 0,
                  output: [
                    '> trail-map@2.3.0 test\n',
                    ' ✓ draws the trails in view (14 ms)\n',
                    ' ✓ draws a trail that crosses the edge (6 ms)\n',
                    ' ✓ shows “Höhenweg” and “Sentier des Crêtes” by their own names (3 ms)\n',
                    '\n48 tests passed in 1 min 52 s\n',
                  ],
                },
              },
            ],
          },
          `Done: the first map now shows after **0.7 s**. All 48 tests pass, and the change in ⟦file:/home/ada/trail-map/src/map/draw-trails.ts⟧ waits for you:

⟦github_pr:example/trail-map#42⟧`,
        ],
      },
    ],
    beside: [
      {
        title: 'Write the note for hikers',
        project: 'Trail map',
        hoursAgo: 2,
        talk: [
          {
            user: 'Write one sentence for the news page about the faster map.',
            agent: ['> The map now opens in under a second, on your phone as well.'],
          },
        ],
      },
    ],
  },
  {
    title: 'Which trails may close in autumn?',
    project: 'Trail map',
    hoursAgo: 6,
    links: [
      {
        kind: 'linear',
        key: 'MAP-17',
        role: 'mentioned',
        data: { title: 'Show which trails close in autumn', status: 'In Progress', statusType: 'started' },
      },
      {
        kind: 'github_pr',
        key: 'example/trail-map#47',
        role: 'mentioned',
        data: { title: 'Ask the huts for their opening days', state: 'open', draft: false, merged: false },
      },
    ],
    outcome: {
      status: 'asks',
      question: {
        question: 'From which date on should a trail count as closed?',
        header: 'Autumn',
        freetext: true,
        options: [
          { label: '1 October', description: 'When the first huts close' },
          { label: 'First snow', description: 'Different every year' },
        ],
        multi_select: false,
      },
    },
    talk: [
      {
        user: 'Make a list of the trails that may close in autumn.',
        agent: ['I have found 23 trails above 1,800 metres. One thing I need to know from you.'],
      },
    ],
  },
  {
    title: 'Is the ridge path open on Saturday?',
    person: 0,
    project: 'Trail map',
    hoursAgo: 9,
    outcome: {
      status: 'asks the other person',
      question: {
        question: 'Is the ridge path open again on Saturday?',
        header: 'Ridge path',
        freetext: true,
        options: [
          { label: 'Yes', description: null },
          { label: 'Only the lower half', description: 'Up to the bridge' },
          { label: 'No', description: null },
        ],
        multi_select: false,
      },
    },
    talk: [
      {
        user: 'Find out whether the ridge path is open on Saturday, and put it on the map.',
        agent: ['The site does not say. I ask the person who looks after the path.'],
      },
    ],
  },
  {
    title: 'A van for Saturday',
    person: 1,
    project: 'New flat',
    hoursAgo: 9,
    outcome: {
      status: 'asks the other person',
      question: {
        question: 'May we have your van on Saturday?',
        header: 'Van',
        freetext: true,
        options: [
          { label: 'Yes', description: null },
          { label: 'In the morning', description: 'Back by noon' },
          { label: 'No', description: null },
        ],
        multi_select: false,
      },
    },
    talk: [
      {
        user: 'We need a van for the sofa on Saturday. Is there one that we can have?',
        agent: ['All of them are taken at the rental. I ask in the neighbourhood.'],
      },
    ],
  },
  {
    title: 'Preview of the new start page',
    project: 'Trail map',
    hoursAgo: 20,
    talk: [
      {
        user: 'Start the preview so that I can look at the new start page.',
        agent: [
          {
            text: 'I start it in the background.',
            calls: [
              {
                tool: 'bash',
                input: { command: 'npm run preview', background: true },
                result: 'Runs in the background as "preview".',
                job: {
                  handle: 'preview',
                  command: 'npm run preview',
                  minutes: 1,
                  watch: { stderr_lines: 1 },
                  output: ['ready in 412 ms\n', '  local: http://localhost:4173/\n', 'watching for changes …\n'],
                },
              },
            ],
          },
          'The preview runs at http://localhost:4173 on the kitchen laptop, whenever that is awake, until you stop it.',
        ],
      },
    ],
  },
  {
    title: 'Start page in under two seconds',
    project: 'Trail map',
    hoursAgo: 52,
    goal: {
      objective: 'The start page shows in under two seconds on a slow connection',
      success_conditions: ['Measured three times in a row', 'No picture looks worse than before'],
      last_eval_rationale: 'Three measurements gave 1.6, 1.7 and 1.6 seconds, and the pictures look the same.',
      result_summary: 'From 5.1 to 1.6 seconds, mostly by smaller pictures.',
    },
    talk: [
      {
        user: 'The start page should show in under two seconds, on a slow connection too.',
        agent: [
          {
            text: 'The pictures are by far the largest part.',
            calls: [
              {
                tool: 'bash',
                input: { command: 'du -h public/pictures | sort -h | tail -3' },
                result: '1.1M\tpublic/pictures/valley.jpg\n2.4M\tpublic/pictures/ridge.jpg\n6.0M\tpublic/pictures\n',
                metadata: { type: 'string' },
              },
            ],
          },
          'I made them smaller without a visible difference. The page now shows after 1.6 seconds.',
        ],
      },
    ],
  },
  {
    title: 'Weekly figures',
    project: 'Bakery orders',
    hoursAgo: 15 * 24,
    isUnread: true,
    talk: [
      {
        user: 'Once a week, put together what was ordered.',
        agent: [
          {
            text: 'That is a job for a schedule.',
            calls: [
              {
                tool: 'schedule_job',
                input: { command: 'npm run figures', every: '7 days' },
                automation: {
                  handle: 'weekly-figures',
                  title: 'Weekly figures',
                  command: 'npm run figures',
                  note: 'Mention it when fewer than 50 loaves were ordered.',
                  everyHours: 7 * 24,
                  runs: [
                    {
                      handle: 'figures-1',
                      command: 'npm run figures',
                      hoursAgo: 8 * 24,
                      minutes: 1,
                      exitCode: 0,
                      output: ['loaves 212\n', 'rolls 1,480\n'],
                    },
                    {
                      handle: 'figures-2',
                      command: 'npm run figures',
                      hoursAgo: 24,
                      minutes: 1,
                      exitCode: 1,
                      output: ['reading orders …\n', 'error: the order book is open in another program\n'],
                      report:
                        'There are no figures this week: the order book was open in another program. Close it, and I try again.',
                    },
                  ],
                },
              },
            ],
          },
          'From now on I do this once a week, and tell you when something goes wrong.',
        ],
      },
    ],
  },
  {
    title: 'Clean up old order files',
    project: 'Bakery orders',
    hoursAgo: 1,
    isUnread: true,
    outcome: { status: 'wants to use a tool', tool: 'list_files', input: { path: '~' } },
    talk: [
      {
        user: 'There must be old order files lying around in my home folder. Which can go?',
        agent: ['I need to see what is there. This computer wants you to allow it first.'],
      },
    ],
  },
  {
    title: 'Copy the order book to the laptop',
    project: 'Bakery orders',
    hoursAgo: 1.5,
    outcome: { status: 'waiting for the laptop', note: 'Copy the order book once the laptop is back' },
    talk: [
      {
        user: 'Put a copy of the order book on the kitchen laptop.',
        agent: ['The laptop is asleep. I go on as soon as it is back.'],
      },
    ],
  },
  {
    title: 'Print the price list',
    project: 'Bakery orders',
    hoursAgo: 75,
    outcome: { status: 'failed', error: 'The printer did not answer.' },
    talk: [
      {
        user: 'Print the new price list.',
        agent: [
          {
            text: 'I send it to the printer in the shop.',
            calls: [
              {
                tool: 'bash',
                input: { command: 'lp -d shop price-list.pdf' },
                result: 'lp: The printer "shop" does not answer.',
                failed: true,
              },
            ],
          },
        ],
      },
    ],
  },
  {
    title: 'What needs to be cancelled, and when?',
    project: 'New flat',
    hoursAgo: 100,
    talk: [
      {
        user: 'We move in eight weeks. What do we have to cancel, and when?',
        agent: [
          {
            text: 'I look at the contracts in the folder.',
            calls: [
              {
                tool: 'list_files',
                input: { path: 'contracts' },
                result: 'electricity.pdf\ninternet.pdf\nnewspaper.pdf',
                metadata: { type: 'string' },
              },
              {
                tool: 'schedule',
                input: { title: 'Cancel the electricity' },
                result: 'Set.',
                timer: {
                  title: 'Cancel the electricity',
                  note: 'Six weeks before the move at the latest',
                  inHours: 10 * 24,
                },
              },
            ],
          },
          `1. **Electricity**: six weeks before the move. I remind you.
2. **Internet**: moves along; tell them the new address.
3. **Newspaper**: any time.`,
        ],
      },
    ],
  },
  {
    title: 'Measure the kitchen plan',
    project: 'New flat',
    hoursAgo: 170,
    outcome: { status: 'cancelled' },
    talk: [
      {
        user: 'Does our table fit into the new kitchen?',
        agent: ['The plan says 3.20 m by 2.60 m. With the table of 1.80 m there would be'],
      },
    ],
  },
  {
    title: 'A name for the cat',
    hoursAgo: 400,
    talk: [{ user: 'We need a name for a grey cat.', agent: ['Pebble. It suits her on both quiet and loud days.'] }],
  },
  {
    title: 'Compare moving companies',
    project: 'New flat',
    hoursAgo: 700,
    isArchived: true,
    talk: [
      {
        user: 'Which of the three offers is the best?',
        agent: ['The second: it is not the cheapest, but the only one that brings boxes and carries the piano.'],
      },
    ],
    beside: [
      {
        title: 'Ask for an earlier date',
        project: 'New flat',
        hoursAgo: 690,
        talk: [
          {
            user: 'Write to the second company: can they come a week earlier?',
            agent: ['> Could you move us on 12 June instead of 19 June? Everything else stays as you offered it.'],
          },
        ],
      },
    ],
  },
  {
    title: 'Old price list as a table',
    project: 'Bakery orders',
    hoursAgo: 900,
    isArchived: true,
    talk: [
      {
        user: 'Turn the old price list into a table.',
        agent: ['| | price |\n|---|---|\n| rye loaf | 4.20 |\n| roll | 0.55 |\n| plum cake | 2.80 |'],
      },
    ],
  },
];
