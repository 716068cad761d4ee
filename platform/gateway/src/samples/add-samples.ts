/*
 * Plays back sample work for each person as if it had happened over the past hours and days. A
 * Story keeps one running time: #goBack sets it to some hours before the start, and #next moves it
 * on a little and does one piece of work at that moment. Projects and notes come first, then the
 * threads from oldest to newest, then the postponed automation runs. The account is filled last,
 * because its to-dos look up threads by title.
 */
import type { Resources } from '../resources';
import { newDevice } from '../resources/devices';
import { models } from '../resources/models';
import { people } from '../resources/people';
import { participant } from '../resources/threads';
import type { Clock } from '../server/clock';
import { byUser } from '../server/feeds';
import { addAccount } from './add-account';
import {
  type Exchange,
  laptop,
  notes,
  type Outcome,
  projects,
  type SampleAutomation,
  type SampleCall,
  type SampleJob,
  type SampleThread,
  threads,
} from './work';

const HOUR_MS = 3_600_000;
const agent = { actor: 'agent' } as const;

/** Fills an empty state. Uses the same functions as real people and agents. */
export function addSamples(resources: Resources) {
  for (const [index, person] of people.entries()) {
    // With a single person, questions for the other person go to that same person.
    const other = people.find(({ id }) => id !== person.id) ?? person;
    // A thread without a person is told for everyone. One with person 1 goes only to the second
    // entry of people.
    const own = threads.filter((thread) => (thread.person ?? index) === index);
    new Story(resources, person.id, other.id).tell(own);
    addAccount(resources, person);
  }
}

/** Adds the samples of one person. Each event follows a little after the one before it. */
class Story {
  readonly #clock: Clock;
  readonly #newId: () => string;
  /**
   * Read once, so that all hoursAgo values of a story count back from the same moment.
   */
  readonly #start: number;
  /**
   * Samples name their project, while records need its id. Filled before notes and threads, which
   * look their project up here.
   */
  readonly #projectIds = new Map<string, string>();
  /**
   * Automation runs, kept back until all threads have been told.
   */
  readonly #sequels: (() => void)[] = [];
  #time = 0;

  constructor(
    private readonly resources: Resources,
    private readonly userId: string,
    private readonly otherId: string,
  ) {
    this.#clock = resources.gateway.clock;
    this.#newId = resources.gateway.newId;
    this.#start = this.#clock.now();
  }

  tell(threads: readonly SampleThread[]) {
    const { resources, userId } = this;
    const inOrder = [...threads].sort((a, b) => b.hoursAgo - a.hoursAgo);
    // Starts an hour before the oldest thread. At 20 seconds a step, that hour has room for 180
    // projects and notes before the first thread begins.
    this.#goBack((inOrder[0]?.hoursAgo ?? 0) + 1);
    for (const { workdir, ...project } of projects) {
      const id = this.#newId();
      this.#projectIds.set(project.name, id);
      const devices = [{ device_id: laptop.device_id, workdir }];
      this.#next(() =>
        resources.projects.put(userId, {
          instructions: null,
          ...project,
          id,
          devices,
          created_at: this.#clock.timestamp(),
        }),
      );
    }
    for (const { project, ...note } of notes) {
      const project_id = this.#projectIds.get(project ?? '') ?? null;
      this.#next(() =>
        resources.memoryNotes.put(userId, { ...note, project_id, links: [], created_at: this.#clock.timestamp() }),
      );
    }
    for (const thread of inOrder) this.#tellThread(thread);
    for (const tell of this.#sequels) tell();
    // The laptop was last seen about two hours before the start, whatever time the sequels ended
    // at.
    this.#goBack(2);
    this.#next(() =>
      resources.devices.records.put(userId, { ...newDevice, ...laptop, last_seen_at: this.#clock.timestamp() }),
    );
  }

  /**
   * Without a workspace_id the thread opens a workspace, which takes over the thread's id. That is
   * why id also serves as the workspace id for links, pinning, archiving and the threads in
   * beside. Links, isPinned and isArchived therefore belong on a thread that opens its workspace.
   */
  #tellThread(sample: SampleThread, workspace_id: string | null = null) {
    const { userId } = this;
    const { workspaces, goals, notifications } = this.resources;
    const { title, talk, goal, links = [], beside = [] } = sample;
    this.#goBack(sample.hoursAgo);
    const project_id = this.#projectIds.get(sample.project ?? '') ?? null;
    const { id } = this.#next(() =>
      workspaces.beginThread(userId, laptop.device_id, { ...this.#newThread(title, talk), project_id, workspace_id }),
    );
    // The goal is set before the talk and completed after it, so that the conversation lies
    // between the two.
    const goalId = goal && this.#next(() => goals.set(userId, id, goal.objective, byUser(laptop.device_id))).id;
    this.#tellTalk(id, talk, sample.outcome);
    if (goalId) {
      const changes = { ...goal, state: 'completed', last_eval_verdict: 'met' } as const;
      this.#next(() => goals.change(userId, goalId, changes, agent));
    }
    for (const { kind, key, role, data } of links) {
      const link = { kind, key, role, ref: { kind, key, data, sighting_count: 1 } };
      this.#next(() => workspaces.addLink(userId, id, link));
    }
    if (sample.isPinned)
      this.#next(() => workspaces.records.change(userId, id, { pinned_at: this.#clock.timestamp() }));
    if (!sample.isUnread) this.#next(() => notifications.acknowledge(userId, id, Infinity));
    for (const thread of beside) this.#tellThread(thread, id);
    // Archiving must come last: it changes only the threads that are members by then, and
    // beginning another thread in an archived workspace would restore it.
    if (sample.isArchived) this.#next(() => workspaces.setArchived(userId, id, true));
  }

  #newThread(title: string, talk: readonly Exchange[]) {
    return { id: this.#newId(), title, prompt: talk[0]?.user ?? title, model_id: models[0].model_id };
  }

  #tellTalk(threadId: string, talk: readonly Exchange[], outcome?: Outcome) {
    for (const [index, exchange] of talk.entries()) {
      // The outcome takes the place of the last completion. With three exchanges and the outcome
      // 'failed', the first two complete and the third fails. Only a cancelled outcome marks the
      // steps of the last exchange as aborted.
      const isLast = index === talk.length - 1;
      const stepId = this.#tellExchange(threadId, exchange, isLast && outcome?.status === 'cancelled');
      if (isLast && outcome) this.#tellOutcome(threadId, stepId, outcome);
      else this.#complete(threadId);
    }
  }

  #complete(threadId: string) {
    const end = { to_status: 'completed', result_status: 'success' } as const;
    this.#next(() => this.resources.threads.setStatus(this.userId, threadId, end));
  }

  /** Adds a message and its answer. Returns the id of the agent's last step. */
  #tellExchange(threadId: string, { user, agent: steps }: Exchange, isCutOff: boolean): string {
    const { threads } = this.resources;
    const message = { text: user, attachments: [], images: [] };
    const provenance = byUser(laptop.device_id);
    this.#next(() => threads.addMessage(this.userId, threadId, { type: 'user.message', payload: message, provenance }));
    return this.#tellAnswer(threadId, user, steps, isCutOff);
  }

  #tellAnswer(threadId: string, user: string, steps: Exchange['agent'], isCutOff = false): string {
    const { userId } = this;
    const { threads } = this.resources;
    this.#next(() => threads.setStatus(userId, threadId, { to_status: 'running' }));
    let stepId = '';
    for (const said of steps) {
      const { text, calls } = typeof said === 'string' ? { text: said, calls: [] } : said;
      // The id is made up front, because the tool calls name this step as their parent and the
      // caller needs the id of the last one.
      stepId = this.#newId();
      const aborted = isCutOff ? 'cancelled' : undefined;
      const step = { event_id: stepId, text, answerTo: user, aborted } as const;
      this.#next(() => threads.addStep(userId, threadId, step));
      for (const call of calls) this.#tellCall(threadId, this.#call(threadId, stepId, call), call);
    }
    return stepId;
  }

  /** Adds a tool call and returns its id. */
  #call(threadId: string, stepId: string, { tool, input }: Pick<SampleCall, 'tool' | 'input'>): string {
    const tool_use_id = this.#newId();
    this.#log(threadId, 'agent.tool_calls', { tool_uses: [{ tool_use_id, tool_name: tool, input }] }, stepId);
    return tool_use_id;
  }

  #tellCall(threadId: string, tool_use_id: string, call: SampleCall) {
    const { job, timer, automation, subagent } = call;
    // Timers, automations and subagents are handled by the gateway itself; other calls go to the
    // laptop.
    const isOnDevice = !timer && !automation && !subagent;
    const target = isOnDevice ? { type: 'single', device_id: laptop.device_id } : { type: 'gateway' };
    this.#log(threadId, 'tool.dispatched', { tool_use_id, target });
    if (timer) {
      const { title, note, inHours } = timer;
      // Counts from the start and not from the story's own time, so the timer is still ahead when
      // the samples are added, even in an old thread.
      const deadline = new Date(this.#start + inHours * HOUR_MS).toISOString();
      const details = { kind: 'timer', title, note, recurrence: null } as const;
      this.#next(() => this.resources.triggers.arm(this.userId, threadId, details, deadline));
    }
    const jobId = job && this.#startJob(threadId, tool_use_id, job);
    // Only the first source that is present gets evaluated. Scheduling and telling the subagent
    // also add their records here, so a call that brings its own metadata adds neither an
    // automation nor a subagent. A job is not affected, as it was started above.
    const metadata = call.metadata ??
      (job && { type: 'spawn_job', handle: job.handle }) ??
      (automation && this.#schedule(threadId, tool_use_id, automation)) ??
      (subagent && this.#tellSubagent(threadId, subagent)) ?? { type: 'string' };
    this.#log(threadId, 'tool.completed', {
      tool_use_id,
      result: call.result ?? 'Done.',
      outcome: call.failed ? 'error' : 'success',
      result_metadata: metadata,
    });
    // Output comes after the completed call: the tool only spawns the job, which then runs on by
    // itself.
    if (job && jobId) this.#runJob(jobId, job);
  }

  #startJob(origin_task_id: string, tool_use_id: string, job: SampleJob, automation_id: string | null = null): string {
    const { handle, command, watch: thresholds } = job;
    const { jobs, triggers } = this.resources;
    const start = { handle, command, tool_use_id, origin_task_id, automation_id, device_id: laptop.device_id };
    const { id } = this.#next(() => jobs.start(this.userId, start));
    // Armed before #runJob writes any output, so that the thresholds cover the output from its
    // beginning.
    if (thresholds) {
      const details = { kind: 'job_output_advanced', job_handle: handle, thresholds } as const;
      this.#next(() => triggers.arm(this.userId, origin_task_id, details));
    }
    return id;
  }

  #runJob(id: string, { output, minutes, exitCode }: SampleJob) {
    const { jobs } = this.resources;
    // Spreads the output evenly over the job's duration: 4 pieces in 10 minutes come 150 seconds
    // apart. Without output no time passes.
    for (const text of output) this.#next(() => jobs.output.write(id, text), (minutes * 60) / output.length);
    // A job without an exit code is left running. The comparison with undefined matters, since 0
    // is an exit code too.
    if (exitCode !== undefined) this.#next(() => jobs.end(this.userId, id, exitCode));
  }

  /** Adds an automation. Its runs have times of their own, independent of the thread's. */
  #schedule(task_id: string, tool_use_id: string, { runs, everyHours, ...automation }: SampleAutomation) {
    // With everyHours at 6, the interval is 21600 seconds and the next run is due six hours after
    // the start of the story.
    const { id } = this.#next(() =>
      this.resources.automations.add(this.userId, {
        ...automation,
        task_id,
        device: laptop.slug,
        wake_on_exit: 'failure',
        recurrence: { kind: 'interval', every_seconds: everyHours * 3600 },
        next_run_at: new Date(this.#start + everyHours * HOUR_MS).toISOString(),
      }),
    );
    for (const run of runs) {
      // Postponed because #goBack changes the time that all steps share. Run at once, it would
      // move the rest of the thread being told to the time of this run.
      this.#sequels.push(() => {
        this.#goBack(run.hoursAgo);
        this.#runJob(this.#startJob(task_id, tool_use_id, run, id), run);
        if (!run.report) return;
        // Uses #tellAnswer directly, so the report appears in the thread without a user message
        // before it.
        this.#tellAnswer(task_id, '', [run.report]);
        this.#complete(task_id);
      });
    }
    return { type: 'schedule_job', automation_id: id };
  }

  #tellSubagent(parent_task_id: string, { name, title, talk }: NonNullable<SampleCall['subagent']>) {
    const participants = [participant(laptop.device_id)];
    const origin = { kind: 'subagent', parent_task_id, agent_name: name } as const;
    const content = { ...this.#newThread(title, talk), ...origin, participants };
    // Begins the thread directly and not through the workspaces, so no workspace is opened for it.
    // The whole talk of the subagent falls between the dispatch and the completion of the parent's
    // tool call.
    const { id } = this.#next(() => this.resources.threads.begin(this.userId, content));
    this.#tellTalk(id, talk);
    this.#next(() => this.resources.notifications.acknowledge(this.userId, id, Infinity));
    return { type: 'spawn_agent', child_task_id: id, agent_name: name };
  }

  #tellOutcome(threadId: string, stepId: string, outcome: Outcome) {
    const { userId } = this;
    const { threads, triggers, prompts } = this.resources;
    switch (outcome.status) {
      case 'cancelled':
        this.#next(() => threads.setStatus(userId, threadId, { to_status: 'cancelled' }));
        return;
      case 'failed':
        this.#next(() => threads.setStatus(userId, threadId, { to_status: 'failed', error: outcome.error }));
        return;
      case 'waiting for the laptop': {
        const { device_id, slug: device_slug } = laptop;
        // The trigger is armed first, so the thread already has something to wait for when it is
        // suspended.
        this.#next(() =>
          triggers.arm(userId, threadId, { kind: 'device_online', device_id, device_slug, note: outcome.note }),
        );
        this.#next(() => threads.setStatus(userId, threadId, { to_status: 'suspended', reason: 'awaiting_device' }));
        return;
      }
      case 'asks':
      case 'asks the other person': {
        const questions = [outcome.question];
        // Logs only the call, without a dispatch or a result, because it stays open until someone
        // answers. The prompt carries the same tool_use_id, which ties the two together.
        const tool_use_id = this.#call(threadId, stepId, { tool: 'ask_user', input: { questions } });
        const addressee = outcome.status === 'asks' ? userId : this.otherId;
        this.#next(() => prompts.ask(userId, threadId, 'ask_user', { tool_use_id, content: { questions } }, addressee));
        return;
      }
      case 'wants to use a tool': {
        const { tool: name, input } = outcome;
        const tool_use_id = this.#call(threadId, stepId, { tool: name, input });
        this.#next(() => prompts.ask(userId, threadId, 'tool_approval', { tools: [{ tool_use_id, name, input }] }));
      }
    }
  }

  #log(threadId: string, type: string, payload: object, parent_event_id?: string) {
    const draft = { type, payload, parent_event_id, provenance: agent };
    // One second instead of the usual 20, as log entries of a tool call follow each other closely.
    this.#next(() => this.resources.threads.feeds.append(threadId, draft), 1);
  }

  #goBack(hours: number) {
    // Sets the time from the start and not from the current time, so calls do not add up:
    // #goBack(2) after #goBack(50) means two hours before the start.
    this.#time = this.#start - hours * HOUR_MS;
  }

  /**
   * Moves the time on before the work is done: after #goBack(1), the first two steps happen 20 and
   * 40 seconds into that hour. Work that needs a timestamp must read the clock inside the
   * callback, where the story's time applies. Nothing stops at the start, so hoursAgo must leave
   * room: 0.1 hours hold 18 steps of 20 seconds.
   */
  #next<Result>(work: () => Result, seconds = 20): Result {
    this.#time += seconds * 1000;
    return this.#clock.at(this.#time, work);
  }
}
