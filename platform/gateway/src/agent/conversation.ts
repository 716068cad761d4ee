import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import type { JsonObject } from '../frame/fields';
import type { Device, Devices } from '../resources/devices';
import type { Projects } from '../resources/projects';
import type { Threads } from '../resources/threads';
import { type ToolAnswer, type ToolName, tools } from './tools';

const TYPING_DELAY_MS = 15;
/** The model reads what it is to do, and with which tools, before each step. */
const INSTRUCTION_TOKENS = 12_000;
const agent = { actor: 'agent' } as const;

/** The agent's side of a conversation, as plain code: it says something, uses a tool, waits. */
export type Scenario = (conversation: Conversation) => Promise<void>;

export interface ToolCall {
  tool_use_id: string;
  name: ToolName;
  input: JsonObject;
}

export interface Place {
  userId: string;
  threadId: string;
  threads: Threads;
  devices: Devices;
  projects: Projects;
  /** Ends whatever the agent waits for, with an error. */
  signal: AbortSignal;
}

/** What the scripted agent can do in a thread. */
export class Conversation {
  /** What the user said last. */
  message = '';
  /** The step that is being written, for clients that connect in the middle of it. */
  unfinished: { event_id: string; text: string } | null = null;

  constructor(private readonly place: Place) {}

  /** The machine to work on: one that takes part in the thread, else any that is connected. */
  get device(): Device | undefined {
    const { userId, devices } = this.place;
    const { participants } = this.#thread;
    const online = devices.records.list(userId).filter((device) => device.is_online);
    return online.find(({ device_id }) => participants.some((one) => one.device_id === device_id)) ?? online[0];
  }

  /** Writes a message word by word. Gives the id of the step, to which tool calls belong. */
  async say(text: string): Promise<string> {
    const { userId, threadId, threads, signal } = this.place;
    const event_id = randomUUID();
    this.unfinished = { event_id, text: '' };
    for (const chunk of text.match(/\s*\S+/g) ?? []) {
      await wait(TYPING_DELAY_MS, undefined, { signal });
      this.unfinished.text += chunk;
      threads.feeds.channel(threadId).signal({ type: 'task.stream', durable: false, event_id, chunk });
    }
    this.unfinished = null;
    const payload = { text, model_id: this.#thread.model_id, ...requestFor(this.message, text) };
    threads.addMessage(userId, threadId, { type: 'agent.message', event_id, payload, provenance: agent });
    return event_id;
  }

  /** Runs a tool on a device, under a message that says why. A failure is an answer like any other. */
  async callTool(device: Device, name: ToolName, input: JsonObject, why: string): Promise<ToolAnswer> {
    const parent_event_id = await this.say(why);
    const tool_use_id = randomUUID();
    this.#add('agent.tool_calls', { tool_uses: [{ tool_use_id, tool_name: name, input }] }, parent_event_id);
    return this.runTool(device, { tool_use_id, name, input });
  }

  /** Runs a tool that was called before. */
  async runTool(device: Device, { tool_use_id, name, input }: ToolCall): Promise<ToolAnswer> {
    const { userId, threadId, threads, devices, signal } = this.place;
    this.#add('tool.dispatched', { tool_use_id, target: { type: 'single', device_id: device.device_id } });
    const onOutput = (chunk: string) =>
      threads.feeds.channel(threadId).signal({ type: 'tool.progress', durable: false, tool_use_id, chunk });
    const options = { signal, onOutput, workdir: this.#workdirOn(device) };
    const answer = await devices
      .run({ userId, deviceId: device.device_id }, tools[name].request(input), options)
      .then(tools[name].read, (error: Error) => ({ text: error.message, failed: true }));
    signal.throwIfAborted();
    this.endTool(tool_use_id, answer.failed ? 'error' : 'success', answer.text);
    return answer;
  }

  endTool(
    tool_use_id: string,
    outcome: 'success' | 'error' | 'cancelled',
    result: string,
    result_metadata: object = { type: 'string' },
  ) {
    this.#add('tool.completed', { tool_use_id, result, outcome, result_metadata });
  }

  /** Keeps what was written so far of a step that won't be finished. */
  breakOff(reason: 'cancelled' | 'error') {
    const { userId, threadId, threads } = this.place;
    if (!this.unfinished) return;
    const { event_id, text } = this.unfinished;
    this.unfinished = null;
    const payload = { text, reason, ...requestFor(this.message, text) };
    threads.addMessage(userId, threadId, { type: 'agent.message_aborted', event_id, payload, provenance: agent });
  }

  /** What was chosen for the thread, or else for its project. */
  #workdirOn({ device_id }: Device): string | undefined {
    const { participants, project_id } = this.#thread;
    const project = this.place.projects.find(this.place.userId, project_id ?? '');
    const places = [...participants, ...(project?.devices ?? [])];
    return places.find((place) => place.device_id === device_id && place.workdir)?.workdir ?? undefined;
  }

  get #thread() {
    const { userId, threadId, threads } = this.place;
    return threads.records.get(userId, threadId);
  }

  #add(type: string, payload: object, parent_event_id?: string) {
    const { threadId, threads } = this.place;
    threads.feeds.append(threadId, { type, payload, parent_event_id, provenance: agent });
  }
}

/** What it took to have the model write this. About four characters make a token. */
export function requestFor(message: string, text: string) {
  return {
    api_message_id: randomUUID(),
    tokens: {
      input: Math.ceil(message.length / 4),
      output: Math.ceil(text.length / 4),
      cache_read: INSTRUCTION_TOKENS,
    },
  };
}
