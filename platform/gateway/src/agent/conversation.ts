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

/** What the agent does in a conversation, as code: it writes messages, uses tools and waits. */
export type Scenario = (conversation: Conversation) => Promise<unknown>;

/** Everything that the agent uses. */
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
  /** Fires when the agent is stopped. Everything that it waits for then rejects. */
  signal: AbortSignal;
  /** Takes messages that the user has sent during the turn. */
  listen(): void;
  /**
   * Starts a subagent in a thread of its own, and returns the thread's id. The prompt decides what the subagent does,
   * unless there is a scenario.
   */
  sendOut(name: string, prompt: string, scenario?: Scenario): string;
}

type Wish = Pick<ToolCall, 'name' | 'input'>;
type OnDevice = Pick<Device, 'device_id'>;

/** What the scripted agent can do in a thread. */
export class Conversation {
  /** The latest message of the user. */
  message = '';
  /** The step that is being written. Clients that connect meanwhile need its text so far. */
  unfinished: { event_id: string; text: string } | null = null;
  lastWords = '';
  /** Continues the scenario with a person's answer. */
  takeAnswer: (answer: ToolAnswer) => void = () => {};
  #wake = () => {};
  readonly #readTokens = new Map<unknown, unknown>();

  constructor(readonly place: Place) {}

  get thread(): Thread {
    const { userId, threadId, threads } = this.place;
    return threads.records.get(userId, threadId);
  }

  /** The message without the name of the scenario. */
  get order(): string {
    return this.message.trim().replace(/^\S+\s*/, '');
  }

  /**
   * The connected device to work on. Clients look for the files that the agent names on a device of the thread with a
   * folder, and then on the project's cloud worker or first device. Without a folder anywhere, the user's own devices
   * come before the cloud worker.
   */
  get device(): Device | undefined {
    const { userId, devices } = this.place;
    const { participants } = this.thread;
    const online = devices.records.list(userId).filter((device) => device.is_online);
    const workers = online.filter(({ is_worker }) => is_worker);
    const isIn = (list: readonly OnDevice[]) => (place: OnDevice) =>
      list.some((one) => one.device_id === place.device_id);
    const folders = this.#folders;
    const places = [
      ...folders.filter(isIn(participants)),
      ...folders.filter(isIn(workers)),
      ...folders,
      ...participants,
    ];
    return (
      places.flatMap((place) => online.filter(({ device_id }) => device_id === place.device_id))[0] ??
      online.find(({ is_worker }) => !is_worker) ??
      online[0]
    );
  }

  /**
   * Writes a message word by word, and returns the id of its step. With `falseStart`, it writes that first, and then
   * begins again.
   */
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

  /** Records the text of a step that will not be finished. */
  breakOff(aborted: 'cancelled' | 'error') {
    const { userId, threadId, threads } = this.place;
    if (this.unfinished) threads.addStep(userId, threadId, { ...this.unfinished, answerTo: this.message, aborted });
    this.unfinished = null;
  }

  /** Uses a tool on the device, after a message with the reason. Returns the tool's answer, also if it failed. */
  async callTool(name: string, input: JsonObject, why: string): Promise<ToolAnswer> {
    const call = this.#newCall(name, this.#onDevice(input));
    return this.runTool(call, await this.#announce([call], why));
  }

  /** Uses several tools. The user has to allow all of them at once. */
  async callTools(wishes: readonly Wish[], why: string) {
    const placed = wishes.map(({ name, input }) => ({ name, input: this.#onDevice(input) }));
    const { calls, permission } = await this.announceTools(placed, why, true);
    for (const call of calls) await this.runTool(call, permission);
  }

  /** Announces calls without running them, and asks for permission if necessary. */
  async announceTools(wishes: readonly Wish[], why: string, mustAsk: boolean) {
    const calls = wishes.map(({ name, input }) => this.#newCall(name, input));
    return { calls, permission: await this.#announce(calls, why, mustAsk) };
  }

  /** Runs a tool that was announced, if the user has allowed it. */
  async runTool({ tool_use_id, name, input }: ToolCall, permission: ToolAnswer): Promise<ToolAnswer> {
    const { place } = this;
    const { device: slug, ...order } = input;
    const device = slug ? place.devices.records.list(place.userId).find((one) => one.slug === slug) : this.device;
    const run = tools.get(name);
    if (permission.outcome !== 'success') return this.endTool(tool_use_id, permission);
    if (!run) return this.endTool(tool_use_id, { outcome: 'error', text: `I have no tool "${name}" here.` });
    if (!device) {
      const text = slug ? `You have no device "${slug}".` : 'None of your devices is connected.';
      return this.endTool(tool_use_id, { outcome: 'error', text });
    }

    this.log('tool.dispatched', { tool_use_id, target: { type: 'single', device_id: device.device_id } });
    const answer = await run(order, {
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

  /** Uses a tool that needs no device. `act` does its work. */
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

  /** Starts a subagent, after a message with the reason. */
  sendOut(agent_name: string, prompt: string, why: string, scenario?: Scenario): Promise<ToolAnswer> {
    return this.callOwnTool('spawn_agent', { name: agent_name, prompt }, why, () => {
      const child_task_id = this.place.sendOut(agent_name, prompt, scenario);
      return { outcome: 'success', text: 'On its way.', metadata: { type: 'spawn_agent', child_task_id, agent_name } };
    });
  }

  /** Asks questions, and waits until the user or another person has answered. */
  ask(questions: readonly Question[], why: string, addressee?: { id: string; name: string }): Promise<ToolAnswer> {
    return this.callOwnTool('ask_user', { questions, person: addressee?.name }, why, (tool_use_id) =>
      this.#waitFor('ask_user', { tool_use_id, content: { questions } }, addressee?.id),
    );
  }

  /** Asks the user to connect a service, and waits for the decision. A `server` is one outside of the catalog. */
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

  /** Waits for a time, or until the user steers a message into the turn. */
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

  /** Ends the current rest, if there is one. */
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

  /** Names the device in a tool's input, unless it names one: people then know it before they allow the call. */
  #onDevice(input: JsonObject): JsonObject {
    return { device: this.device?.slug, ...input };
  }

  #newCall(name: string, input: JsonObject): ToolCall {
    return { tool_use_id: this.place.gateway.newId(), name, input };
  }

  /** Writes the reason and announces the calls. Waits for the user's permission if the device requires that. */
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

  /** The folders that were chosen for the thread, and then those of its project. */
  get #folders() {
    const { participants, project_id } = this.thread;
    const project = this.place.projects.find(this.place.userId, project_id ?? '');
    return [...participants, ...(project?.devices ?? [])].filter(({ workdir }) => workdir);
  }

  #workdirOn({ device_id }: Device): string | undefined {
    return this.#folders.find((place) => place.device_id === device_id)?.workdir ?? undefined;
  }

  #signal(type: string, content: object) {
    const { threadId, threads } = this.place;
    threads.feeds.channel(threadId).signal({ type, durable: false, ...content });
  }
}
