import type { Automations } from '../resources/automations';
import type { Blobs } from '../resources/blobs';
import type { Briefings } from '../resources/briefings';
import type { Device, Devices } from '../resources/devices';
import type { Goals } from '../resources/goals';
import type { Offer } from '../resources/integration-offer';
import type { Integrations } from '../resources/integrations';
import type { Jobs } from '../resources/jobs';
import type { Projects } from '../resources/projects';
import type { Prompts, Question, ToolCall, Wishes } from '../resources/prompts';
import { type Thread, type Threads, tokensIn } from '../resources/threads';
import type { Triggers } from '../resources/triggers';
import type { JsonObject } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { type ToolAnswer, tools } from './tools';

const TYPING_DELAY_MS = 15;

/** The agent's side of a conversation, as plain code: it says something, uses a tool, waits. */
export type Scenario = (conversation: Conversation) => Promise<unknown>;

/** All that the agent works with. */
export interface Work {
  gateway: Gateway;
  blobs: Blobs;
  threads: Threads;
  devices: Devices;
  projects: Projects;
  prompts: Prompts;
  goals: Goals;
  triggers: Triggers;
  automations: Automations;
  jobs: Jobs;
  integrations: Integrations;
  briefings: Briefings;
}

export interface Place extends Work {
  userId: string;
  threadId: string;
  /** Ends whatever the agent waits for, with an error. */
  signal: AbortSignal;
  /** Hears what the user has to say in the middle of a turn. */
  listen(): void;
  /** Lets a subagent work in a thread of its own. Gives that thread's id. Its prompt says what it does, unless told otherwise. */
  sendOut(name: string, prompt: string, scenario?: Scenario): string;
}

type Wish = Pick<ToolCall, 'name' | 'input'>;

/** What the scripted agent can do in a thread. */
export class Conversation {
  /** What the user said last. */
  message = '';
  /** The step that is being written, for clients that connect in the middle of it. */
  unfinished: { event_id: string; text: string } | null = null;
  lastWords = '';
  /** Goes on with what a person answered. */
  takeAnswer: (answer: ToolAnswer) => void = () => {};
  #wake = () => {};
  readonly #readTokens = new Map<unknown, unknown>();

  constructor(readonly place: Place) {}

  get thread(): Thread {
    const { userId, threadId, threads } = this.place;
    return threads.records.get(userId, threadId);
  }

  /** What the message says after the name of the scenario. */
  get order(): string {
    return this.message.trim().replace(/^\S+\s*/, '');
  }

  /** The machine to work on: the first that takes part in the thread, else any that is connected, the user's own first. */
  get device(): Device | undefined {
    const { userId, devices } = this.place;
    const { participants } = this.thread;
    const online = devices.records.list(userId).filter((device) => device.is_online);
    return (
      participants.flatMap((one) => online.filter(({ device_id }) => device_id === one.device_id))[0] ??
      online.find(({ is_worker }) => !is_worker) ??
      online[0]
    );
  }

  /** Writes a message word by word. After a false start it begins anew. Gives the step to which tool calls belong. */
  async say(text: string, falseStart = ''): Promise<string> {
    const { gateway, userId, threadId, threads, listen } = this.place;
    listen();
    const event_id = gateway.newId();
    this.unfinished = { event_id, text: '' };
    if (falseStart) {
      await this.#write(this.unfinished, falseStart);
      this.unfinished.text = '';
      this.#signal('task.stream.reset', { event_id });
    }
    await this.#write(this.unfinished, text);
    this.unfinished = null;
    this.lastWords = text;
    threads.addStep(userId, threadId, { event_id, text, answerTo: this.message });
    return event_id;
  }

  /** Keeps what was written so far of a step that won't be finished. */
  breakOff(aborted: 'cancelled' | 'error') {
    const { userId, threadId, threads } = this.place;
    if (this.unfinished) threads.addStep(userId, threadId, { ...this.unfinished, answerTo: this.message, aborted });
    this.unfinished = null;
  }

  /** Uses a tool on a device, under a message that says why. A failure is an answer like any other. */
  async callTool(name: string, input: JsonObject, why: string): Promise<ToolAnswer> {
    const call = this.#newCall(name, input);
    return this.runTool(call, await this.#announce([call], why));
  }

  /** The same with several tools. The user has to allow them all at once. */
  async callTools(wishes: readonly Wish[], why: string) {
    const { calls, permission } = await this.announceTools(wishes, why, true);
    for (const call of calls) await this.runTool(call, permission);
  }

  /** Calls tools that have yet to run. */
  async announceTools(wishes: readonly Wish[], why: string, mustAsk: boolean) {
    const calls = wishes.map(({ name, input }) => this.#newCall(name, input));
    return { calls, permission: await this.#announce(calls, why, mustAsk) };
  }

  /** Runs a tool that was called before, unless the user did not allow it. */
  async runTool({ tool_use_id, name, input }: ToolCall, permission: ToolAnswer): Promise<ToolAnswer> {
    const { device, place } = this;
    const run = tools.get(name);
    if (permission.outcome !== 'success') return this.endTool(tool_use_id, permission);
    if (!run) return this.endTool(tool_use_id, { outcome: 'error', text: `I have no tool "${name}" here.` });
    if (!device) return this.endTool(tool_use_id, { outcome: 'error', text: 'None of your devices is connected.' });

    this.log('tool.dispatched', { tool_use_id, target: { type: 'single', device_id: device.device_id } });
    const answer = await run(input, {
      ...place,
      device,
      workdir: this.#workdirOn(device),
      tool_use_id,
      readTokens: this.#readTokens,
      onOutput: (chunk) => this.#signal('tool.progress', { tool_use_id, chunk }),
    }).catch((error: Error): ToolAnswer => ({ outcome: 'error', text: error.message }));
    place.signal.throwIfAborted();
    return this.endTool(tool_use_id, answer);
  }

  /** Uses a tool that needs no device: `act` does its work. */
  async callOwnTool(
    name: string,
    input: JsonObject,
    why: string,
    act: (tool_use_id: string) => ToolAnswer | Promise<ToolAnswer>,
  ): Promise<ToolAnswer> {
    const call = this.#newCall(name, input);
    await this.#announce([call], why, false);
    this.log('tool.dispatched', { tool_use_id: call.tool_use_id, target: { type: 'gateway' } });
    return this.endTool(call.tool_use_id, await act(call.tool_use_id));
  }

  /** Lets a subagent work, under a message that says why. */
  sendOut(agent_name: string, prompt: string, why: string, scenario?: Scenario): Promise<ToolAnswer> {
    return this.callOwnTool('spawn_agent', { name: agent_name, prompt }, why, () => {
      const child_task_id = this.place.sendOut(agent_name, prompt, scenario);
      return { outcome: 'success', text: 'On its way.', metadata: { type: 'spawn_agent', child_task_id, agent_name } };
    });
  }

  /** Waits until the user, or another person, has answered. */
  ask(questions: readonly Question[], why: string, addressee?: string): Promise<ToolAnswer> {
    return this.callOwnTool('ask_user', { questions }, why, (tool_use_id) =>
      this.#waitFor('ask_user', { tool_use_id, content: { questions } }, addressee),
    );
  }

  /** Waits until the user has connected a service, or doesn't want to. `server` makes it one outside the catalog. */
  connect(
    { slug, display_name }: Pick<Offer, 'slug' | 'display_name'>,
    why: string,
    server?: { url: string | null },
  ): Promise<ToolAnswer> {
    return this.callOwnTool('connect_integration', { slug }, why, (tool_use_id) => {
      const kind = server ? 'custom' : 'catalog';
      const content = { tool_use_id, kind, slug, display_name, auth_mode: 'oauth', url: server?.url ?? null };
      return this.#waitFor('integration_connect', { tool_use_id, content });
    });
  }

  /** Rests for so long, or until the user steers something into the turn. */
  async sleep(duration_seconds: number, why: string): Promise<ToolAnswer> {
    return this.callOwnTool('sleep', { duration_seconds }, why, async () => {
      await this.rest(duration_seconds);
      return { outcome: 'success', text: 'Awake.' };
    });
  }

  async rest(seconds: number) {
    const { gateway, signal } = this.place;
    const alarm = new AbortController();
    this.#wake = () => alarm.abort();
    const end = AbortSignal.any([signal, alarm.signal]);
    await gateway.clock.wait(seconds * 1000, end).catch(() => signal.throwIfAborted());
  }

  /** Ends its rest, if it rests. */
  wake() {
    this.#wake();
  }

  endTool(tool_use_id: string, answer: ToolAnswer): ToolAnswer {
    const { outcome, text, metadata = { type: 'string' } } = answer;
    this.log('tool.completed', { tool_use_id, result: text, outcome, result_metadata: metadata });
    return answer;
  }

  log(type: string, payload: object, parent_event_id?: string) {
    const { threadId, threads } = this.place;
    threads.feeds.append(threadId, { type, payload, parent_event_id, provenance: { actor: 'agent' } });
  }

  async #write(step: { event_id: string; text: string }, text: string) {
    const { gateway, signal } = this.place;
    const { event_id } = step;
    for (const chunk of text.match(/\s*\S+/g) ?? []) {
      await gateway.clock.wait(TYPING_DELAY_MS, signal);
      step.text += chunk;
      this.#signal('task.stream', { event_id, chunk });
      this.#signal('task.token_progress', { event_id, output_tokens: tokensIn(step.text) });
    }
  }

  #newCall(name: string, input: JsonObject): ToolCall {
    return { tool_use_id: this.place.gateway.newId(), name, input };
  }

  /** Says what it is about to do, and why. Asks first where the device wants that. */
  async #announce(
    calls: readonly ToolCall[],
    why: string,
    mustAsk = this.device?.tool_approval_policy === 'always_ask',
  ): Promise<ToolAnswer> {
    const stepId = await this.say(why);
    const tool_uses = calls.map(({ tool_use_id, name, input }) => ({ tool_use_id, tool_name: name, input }));
    this.log('agent.tool_calls', { tool_uses }, stepId);
    return mustAsk ? this.#waitFor('tool_approval', { tools: calls }) : { outcome: 'success', text: '' };
  }

  async #waitFor<K extends keyof Wishes>(kind: K, wish: Wishes[K], addressee?: string): Promise<ToolAnswer> {
    const { userId, threadId, threads, prompts, signal } = this.place;
    prompts.ask(userId, threadId, kind, wish, addressee);
    const answer = await new Promise<ToolAnswer>((resolve, reject) => {
      this.takeAnswer = resolve;
      signal.addEventListener('abort', () => reject(signal.reason), { once: true });
    });
    threads.setStatus(userId, threadId, { to_status: 'running' });
    return answer;
  }

  /** What was chosen for the thread, or else for its project. */
  #workdirOn({ device_id }: Device): string | undefined {
    const { participants, project_id } = this.thread;
    const project = this.place.projects.find(this.place.userId, project_id ?? '');
    const places = [...participants, ...(project?.devices ?? [])];
    return places.find((place) => place.device_id === device_id && place.workdir)?.workdir ?? undefined;
  }

  #signal(type: string, content: object) {
    const { threadId, threads } = this.place;
    threads.feeds.channel(threadId).signal({ type, durable: false, ...content });
  }
}
