import { latestFirst } from '../server/clock';
import type { Provenance } from '../server/feeds';
import type { JsonObject } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { Records } from '../server/records';
import { nameOf } from './people';
import type { Threads } from './threads';

export interface Question {
  question: string;
  header: string | null;
  freetext: boolean;
  options: readonly { label: string; description: string | null }[] | null;
  multi_select: boolean;
}

export interface ToolCall {
  tool_use_id: string;
  name: string;
  input: JsonObject;
}

/** What the agent can ask of a person: answers, a permission, or a connection to a service. */
export interface Wishes {
  ask_user: { tool_use_id: string; content: { questions: readonly Question[] } };
  tool_approval: { tools: readonly ToolCall[] };
  integration_connect: { tool_use_id: string; content: JsonObject };
}
type Kind = keyof Wishes;
export type Request = { [K in Kind]: { kind: K; prompt_id: string; payload: Wishes[K] } }[Kind];
export type Questions = Extract<Request, { kind: 'ask_user' }>;

export interface Prompt {
  /** The prompt in the form that clients read. */
  request: Request;
  task_id: string;
  /** The user whose thread asks. */
  asker_id: string;
  /** The user who should answer, usually the same one. */
  addressee_id: string;
  /** A thread of the addressee whose agent should answer. */
  delegate_task_id: string | null;
  requested_at: string;
  is_open: boolean;
  updated_at: string;
}

type Ask = Prompt & { request: Questions };

const events: Record<Kind, { requested: string; answered: string; reason: string }> = {
  ask_user: { requested: 'ask_user.requested', answered: 'ask_user.answered', reason: 'awaiting_user_input' },
  tool_approval: {
    requested: 'tool.approval_requested',
    answered: 'tool.approval_resolved',
    reason: 'awaiting_approval',
  },
  integration_connect: {
    requested: 'integration_connect.requested',
    answered: 'integration_connect.answered',
    reason: 'awaiting_user_input',
  },
};

/** The prompts of all threads: questions, permissions and offers that wait for a person's answer. */
export class Prompts {
  readonly records: Records<Prompt>;

  constructor(
    private readonly gateway: Gateway,
    private readonly threads: Threads,
  ) {
    this.records = new Records<Prompt>(gateway, {
      name: 'prompts',
      id: ({ request }) => request.prompt_id,
      missing: ['PROMPT_NOT_FOUND', 'This question no longer exists.'],
    });
    this.records.belongTo(threads.records, ({ task_id }) => task_id);
    this.records.onRemove((_, prompt) => {
      if (prompt.is_open) this.#tellResolved(prompt);
    });
    threads.records.onRemove((_, { id }) => {
      for (const { delegate_task_id, asker_id, request } of this.#all()) {
        if (delegate_task_id === id) this.records.change(asker_id, request.prompt_id, { delegate_task_id: null });
      }
    });
  }

  /** Returns the open prompts of a thread. */
  openIn(userId: string, threadId: string): Prompt[] {
    return this.records.list(userId).filter((prompt) => prompt.is_open && prompt.task_id === threadId);
  }

  /** Returns the questions that other people's agents ask a user, the latest first. */
  inboxOf(userId: string): Ask[] {
    return this.#all()
      .filter((prompt): prompt is Ask => prompt.request.kind === 'ask_user' && prompt.asker_id !== userId)
      .filter((ask) => ask.is_open && ask.addressee_id === userId)
      .sort(latestFirst('requested_at'));
  }

  /** Returns an open prompt of a thread. Throws unless the user has this role in it. */
  need(threadId: string, id: string, role: 'addressee_id' | 'asker_id', userId: string): Prompt {
    const prompt = this.records.get(this.records.ownerOf(id) ?? userId, id);
    if (prompt.task_id !== threadId) throw new GatewayError(404, 'PROMPT_NOT_FOUND', 'This thread did not ask that.');
    if (prompt[role] !== userId) throw new GatewayError(403, 'FORBIDDEN', 'This question is not yours.');
    if (!prompt.is_open) throw new GatewayError(409, 'PROMPT_ALREADY_ANSWERED', 'This was answered already.');
    return prompt;
  }

  /** Creates a prompt, and lets the thread wait for the answer. */
  ask<K extends Kind>(asker_id: string, task_id: string, kind: K, wish: Wishes[K], addressee_id = asker_id) {
    const { clock, newId, users } = this.gateway;
    const prompt_id = newId();
    const isOwn = addressee_id === asker_id;
    const payload = { prompt_id, ...wish, ...(!isOwn && { addressee: `person:${nameOf(addressee_id)}` }) };
    const request = { kind, prompt_id, payload } as Request;
    const requested_at = clock.timestamp();
    const provenance = { actor: 'agent' } as const;
    this.threads.feeds.append(task_id, { type: events[kind].requested, payload, provenance });
    this.records.put(asker_id, {
      request,
      task_id,
      asker_id,
      addressee_id,
      delegate_task_id: null,
      requested_at,
      is_open: true,
    });
    this.threads.setStatus(asker_id, task_id, {
      to_status: 'suspended',
      reason: isOwn ? events[kind].reason : 'sleeping',
    });
    if (isOwn || request.kind !== 'ask_user') return;
    const { questions } = request.payload.content;
    users.append(addressee_id, {
      type: 'notification.ask_received',
      payload: {
        prompt_id,
        task_id,
        asker_label: nameOf(asker_id),
        summary: questions[0]?.question ?? '',
        question_count: questions.length,
      },
      provenance,
    });
  }

  /** Closes a prompt. `answer` is recorded in the thread's log. */
  settle({ request, task_id, asker_id }: Prompt, answer: object, provenance: Provenance) {
    const payload = { prompt_id: request.prompt_id, ...answer };
    this.threads.feeds.append(task_id, { type: events[request.kind].answered, payload, provenance });
    this.#close(asker_id, request.prompt_id);
  }

  /** Closes all prompts of a thread that ends without their answers. */
  drop(userId: string, threadId: string) {
    for (const { request } of this.openIn(userId, threadId)) this.#close(userId, request.prompt_id);
  }

  #all(): Prompt[] {
    return this.records.owners().flatMap((owner) => this.records.list(owner));
  }

  #close(userId: string, id: string) {
    this.#tellResolved(this.records.change(userId, id, { is_open: false }));
  }

  #tellResolved({ asker_id, addressee_id, request: { prompt_id } }: Prompt) {
    if (addressee_id === asker_id) return;
    this.gateway.users.channel(addressee_id).publish({ type: 'ask.resolved', durable: false, prompt_id });
  }
}
