import { at, nowAfter, timestamp } from '../frame/clock';
import { type EventDraft, Feeds } from '../frame/feeds';
import type { Gateway } from '../frame/gateway';
import { Records } from '../frame/records';
import { Costs } from './costs';

export type ThreadStatus = 'pending' | 'running' | 'suspended' | 'completed' | 'failed' | 'cancelled';

/** The wire calls a thread a task. */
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
  /** Set in the last that clients hear of a thread. */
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
  /** Why it waits, when it does. */
  reason?: string;
  error?: string;
  result_status?: 'success' | 'error';
}

export type NewThread = Pick<Thread, 'id' | 'prompt'> & Partial<Thread>;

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

const participant = (device_id: string): Thread['participants'][number] => ({
  device_id,
  roles: ['messages', 'tools'],
  workdir: null,
});

/** Every thread's record, and the log of what happened in it. The log is written first: it is what clients go by. */
export class Threads {
  readonly records: Records<Thread>;
  readonly feeds: Feeds;
  readonly costs: Costs;
  readonly #users: Feeds;

  constructor({ store, users }: Gateway) {
    this.#users = users;
    this.feeds = new Feeds(store, 'thread-events');
    this.costs = new Costs(store, this.feeds);
    this.records = new Records<Thread>(store, users, {
      name: 'threads',
      id: (thread) => thread.id,
      missing: ['THREAD_NOT_FOUND', 'This thread no longer exists.'],
      updated: (thread) => ({ type: 'task.updated', task: thread }),
      removed: (thread) => ({ type: 'task.updated', task: { ...thread, delete_after: timestamp() } }),
    });
    this.records.belongTo(this.records, (thread) => thread.parent_task_id);
    this.records.onRemove((_, { id }) => this.feeds.remove(id));
  }

  /** Those that subagents of the thread work in. */
  children(userId: string, id: string): Thread[] {
    return this.records.list(userId).filter((thread) => thread.parent_task_id === id);
  }

  begin(userId: string, deviceId: string, content: NewThread): Thread {
    const now = timestamp();
    return this.records.put(userId, {
      ...newThread,
      participants: [participant(deviceId)],
      created_at: now,
      last_interaction_at: now,
      ...content,
    });
  }

  /** The device takes part from then on. */
  join(userId: string, id: string, deviceId: string) {
    const { participants } = this.records.get(userId, id);
    if (participants.some(({ device_id }) => device_id === deviceId)) return;
    this.records.change(userId, id, { participants: [...participants, participant(deviceId)] });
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

  setStatus(userId: string, threadId: string, transition: Transition) {
    const { status, title, updated_at } = this.records.get(userId, threadId);
    const { to_status, reason = null } = transition;
    const provenance = { actor: 'system' } as const;
    const isOver = to_status === 'completed' || to_status === 'failed' || to_status === 'cancelled';
    // Clients heed a transition only while the record they have is older: the new record comes last, at the same time.
    at(nowAfter(updated_at), () => {
      const event = this.feeds.append(threadId, {
        type: 'task.transitioned',
        payload: { from_status: status, ...transition },
        provenance,
      });
      if (isOver || to_status === 'suspended') {
        this.#users.append(userId, {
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
        completed_at: isOver ? event.timestamp : null,
      });
    });
  }
}
