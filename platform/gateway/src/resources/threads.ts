import { type EventDraft, Feeds } from '../server/feeds';
import type { Gateway } from '../server/gateway';
import { Records } from '../server/records';
import { Costs } from './costs';
import type { Trigger } from './triggers';

export type ThreadStatus = 'pending' | 'running' | 'suspended' | 'completed' | 'failed' | 'cancelled';

/** A thread. In the protocol, it is called a task. */
export interface Thread {
  id: string;
  status: ThreadStatus;
  suspended_reason: string | null;
  title: string | null;
  prompt: string;
  kind: 'interactive' | 'subagent';
  parent_task_id: string | null;
  agent_name: string | null;
  subagent_profile: string | null;
  project_id: string | null;
  workspace_id: string | null;
  model_id: string | null;
  model_auto: boolean;
  enable_thinking: boolean;
  reasoning_effort: string | null;
  reasoning_by_model: Readonly<Record<string, ReasoningPin>>;
  participants: readonly { device_id: string; roles: ('messages' | 'tools')[]; workdir: string | null }[];
  message_count: number;
  archived: boolean;
  /** Set in the last update that clients get of a thread. */
  delete_after: string | null;
  created_at: string;
  completed_at: string | null;
  last_interaction_at: string;
  updated_at: string;
}

export interface ReasoningPin {
  enable_thinking: boolean;
  reasoning_effort: string | null;
  reasoning_pro: boolean;
}

export interface Transition {
  to_status: ThreadStatus;
  /** Why a suspended thread waits. */
  reason?: string;
  error?: string;
  result_status?: 'success' | 'error';
}

/** An event that woke a thread, in words for the agent. */
export interface Delivery {
  source: Trigger['kind'] | 'job_finished' | 'automation_outcome' | 'subagent_finished';
  text: string;
  trigger_id: string;
}

export type NewThread = Pick<Thread, 'id' | 'prompt' | 'participants'> & Partial<Thread>;

const newThread = {
  status: 'pending',
  suspended_reason: null,
  title: null,
  kind: 'interactive',
  parent_task_id: null,
  agent_name: null,
  subagent_profile: null,
  project_id: null,
  workspace_id: null,
  model_id: null,
  model_auto: true,
  enable_thinking: false,
  reasoning_effort: null,
  reasoning_by_model: {},
  message_count: 0,
  archived: false,
  delete_after: null,
  completed_at: null,
} as const;

export const participant = (device_id: string): Thread['participants'][number] => ({
  device_id,
  roles: ['messages', 'tools'],
  workdir: null,
});

export const isOver = ({ status }: Pick<Thread, 'status'>) =>
  status === 'completed' || status === 'failed' || status === 'cancelled';

interface Step {
  event_id: string;
  text: string;
  /** The message that this step answers. */
  answerTo: string;
  aborted?: 'cancelled' | 'error';
}

/** How many tokens the model reads before each step: its instructions and the descriptions of tools. */
const INSTRUCTION_TOKENS = 12_000;

/** Returns the number of tokens in a text. Each is about four characters. */
export const tokensIn = (text: string) => Math.ceil(text.length / 4);

/** The records and logs of all threads. An event is written to the log first, since clients follow that. */
export class Threads {
  readonly records: Records<Thread>;
  readonly feeds: Feeds;
  readonly costs: Costs;
  readonly #deliveryListeners: ((userId: string, thread: Thread, delivery: Delivery) => void)[] = [];

  constructor(private readonly gateway: Gateway) {
    const { store, clock } = gateway;
    this.feeds = new Feeds(gateway, 'thread-events');
    this.costs = new Costs(store, this.feeds);
    this.records = new Records<Thread>(gateway, {
      name: 'threads',
      id: (thread) => thread.id,
      missing: ['THREAD_NOT_FOUND', 'This thread no longer exists.'],
      updated: (thread) => ({ type: 'task.updated', task: thread }),
      removed: (thread) => ({ type: 'task.updated', task: { ...thread, delete_after: clock.timestamp() } }),
    });
    this.records.belongTo(this.records, (thread) => thread.parent_task_id);
    this.records.onRemove((_, { id }) => this.feeds.remove(id));
  }

  /** Returns the threads of a thread's subagents. */
  children(userId: string, id: string): Thread[] {
    return this.records.list(userId).filter((thread) => thread.parent_task_id === id);
  }

  begin(userId: string, content: NewThread): Thread {
    const now = this.gateway.clock.timestamp();
    return this.records.put(userId, {
      ...newThread,
      created_at: now,
      last_interaction_at: now,
      ...content,
    });
  }

  /** Adds a device to the thread's participants. */
  join(userId: string, id: string, deviceId: string) {
    const { participants } = this.records.get(userId, id);
    if (participants.some(({ device_id }) => device_id === deviceId)) return;
    this.records.change(userId, id, { participants: [...participants, participant(deviceId)] });
  }

  /** Sets the folder of a device in which the agent works from now on. */
  settle(userId: string, id: string, deviceId: string, workdir: string) {
    const { participants } = this.records.get(userId, id);
    const others = participants.filter(({ device_id }) => device_id !== deviceId);
    this.records.change(userId, id, { participants: [{ ...participant(deviceId), workdir }, ...others] });
  }

  addMessage(userId: string, threadId: string, message: EventDraft) {
    const event = this.feeds.append(threadId, message);
    const thread = this.records.get(userId, threadId);
    this.records.change(userId, threadId, {
      message_count: thread.message_count + 1,
      last_interaction_at: event.timestamp,
    });
    if ('tokens' in event.payload) this.costs.add(userId, thread, event);
  }

  /** Records a step of the agent. `aborted` says why the step was not finished. */
  addStep(userId: string, threadId: string, { event_id, text, answerTo, aborted }: Step) {
    const payload = {
      text,
      ...(aborted ? { reason: aborted } : { model_id: this.records.get(userId, threadId).model_id }),
      api_message_id: this.gateway.newId(),
      tokens: { input: tokensIn(answerTo), output: tokensIn(text), cache_read: INSTRUCTION_TOKENS },
    };
    const type = aborted ? 'agent.message_aborted' : 'agent.message';
    this.addMessage(userId, threadId, { type, event_id, payload, provenance: { actor: 'agent' } });
  }

  /** Wakes the thread with an event, whether or not its agent waits for one. */
  deliver(userId: string, threadId: string, delivery: Delivery) {
    this.feeds.append(threadId, {
      type: 'trigger.delivered',
      payload: { ...delivery, at: this.gateway.clock.timestamp() },
      provenance: { actor: 'system' },
    });
    for (const listener of this.#deliveryListeners) listener(userId, this.records.get(userId, threadId), delivery);
  }

  onDelivery(listener: (userId: string, thread: Thread, delivery: Delivery) => void) {
    this.#deliveryListeners.push(listener);
  }

  setStatus(userId: string, threadId: string, transition: Transition) {
    const { status, title, updated_at } = this.records.get(userId, threadId);
    const { to_status, reason = null } = transition;
    const provenance = { actor: 'system' } as const;
    const isEnd = isOver({ status: to_status });
    // Clients ignore a transition that is older than the record they have. So the event comes first, and the record
    // follows with the same time.
    const { clock, users } = this.gateway;
    clock.at(clock.nowAfter(updated_at), () => {
      const event = this.feeds.append(threadId, {
        type: 'task.transitioned',
        payload: { from_status: status, ...transition },
        provenance,
      });
      if (isEnd || to_status === 'suspended') {
        users.append(userId, {
          type: 'notification.task_transitioned',
          payload: {
            task_id: threadId,
            task_event_id: event.event_id,
            to_status,
            title,
            summary: null,
            ...(reason && { reason }),
          },
          provenance,
        });
      }
      this.records.change(userId, threadId, {
        status: to_status,
        suspended_reason: reason,
        completed_at: isEnd ? event.timestamp : null,
      });
    });
  }
}
