import type { DurableEvent, Feeds } from '../server/feeds';
import type { Store } from '../server/store';
import { type Model, modelFor } from './models';
import type { Thread } from './threads';

export const tokenKinds = ['input', 'output', 'cache_read', 'cache_write'] as const;
type TokenKind = (typeof tokenKinds)[number];

/** The tokens and dollars that one request to a model has used. */
interface Cost extends Readonly<Record<`${TokenKind}_tokens`, number>> {
  thread_id: string;
  /** The thread whose agent started this one as a subagent. */
  parent_task_id: string | null;
  request_id: string;
  /** The step that the request produced. */
  api_message_id: string | null;
  category: string;
  model_id: string;
  dollar_cost: string;
  created_at: string;
}

/** The costs of each user's agents. They are kept when their threads are deleted. */
export class Costs {
  constructor(
    private readonly store: Store,
    private readonly feeds: Feeds,
  ) {}

  list(userId: string): Cost[] {
    return [...this.store.read<Cost>(`costs/${userId}`).values()];
  }

  /** Records what a step has used, and reports it to clients that follow the thread or its parent. */
  add(
    userId: string,
    thread: Thread,
    { event_id, payload, timestamp }: Pick<DurableEvent, 'event_id' | 'payload' | 'timestamp'>,
  ) {
    const { tokens, api_message_id } = payload as Step;
    const model = modelFor(thread.model_id);
    const taken = {
      input: tokens.input,
      output: tokens.output,
      cache_read: tokens.cache_read ?? 0,
      cache_write: tokens.cache_creation ?? 0,
    };
    const dollars = tokenKinds.reduce((sum, kind) => sum + dollarsFor(model, kind, taken[kind]), 0);
    const cost: Cost = {
      thread_id: thread.id,
      parent_task_id: thread.parent_task_id,
      request_id: event_id,
      api_message_id,
      category: 'agent',
      model_id: model.model_id,
      dollar_cost: dollars.toFixed(6),
      input_tokens: taken.input,
      output_tokens: taken.output,
      cache_read_tokens: taken.cache_read,
      cache_write_tokens: taken.cache_write,
      created_at: timestamp,
    };
    this.store.write(`costs/${userId}`, event_id, cost);
    for (const id of [thread.id, thread.parent_task_id]) {
      if (id) this.feeds.channel(id).signal({ type: 'task.cost', durable: false, ...cost });
    }
  }

  /** Adds made-up costs for a model. They replace earlier made-up ones. */
  pretend(userId: string, model: Model, dollars: number, created_at: string) {
    const cost: Cost = {
      thread_id: 'none',
      parent_task_id: null,
      request_id: 'none',
      api_message_id: null,
      category: 'agent',
      model_id: model.model_id,
      dollar_cost: dollars.toFixed(6),
      input_tokens: 0,
      output_tokens: (dollars / Number(model.price_per_m_output_tokens)) * 1e6,
      cache_read_tokens: 0,
      cache_write_tokens: 0,
      created_at,
    };
    this.store.write(`costs/${userId}`, `pretended ${model.model_id}`, dollars > 0 ? cost : undefined);
  }
}

interface Step {
  api_message_id: string | null;
  tokens: { input: number; output: number; cache_read?: number; cache_creation?: number };
}

/** The price of cached tokens: reading them from the model's cache costs a tenth, writing them a quarter more. */
const priceFactors: Readonly<Record<TokenKind, number>> = { input: 1, output: 1, cache_read: 0.1, cache_write: 1.25 };

export function dollarsFor(model: Model, kind: TokenKind, tokens: number): number {
  const perMillion = kind === 'output' ? model.price_per_m_output_tokens : model.price_per_m_input_tokens;
  return (tokens * Number(perMillion) * priceFactors[kind]) / 1e6;
}
