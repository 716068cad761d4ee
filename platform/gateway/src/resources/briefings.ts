import type { JsonObject } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { UserValues } from '../server/user-values';
import type { Integrations } from './integrations';
import { cite } from './outside-world';
import { itemsFor } from './references';
import type { Thread, Threads } from './threads';

/** How long writing a briefing takes. Clients ask every 4 seconds, so they see it being written a few times. */
const WRITING_MS = 10_000;
const DAY_MS = 24 * 3_600_000;

export interface Todo {
  id: string;
  text: string;
  source: 'user' | 'suggested';
  bucket: 'active' | 'completed' | 'recently_deleted';
  pinned: boolean;
  detail: string | null;
  /** The service that the task comes from, and the person that it is about. */
  origin: string | null;
  who: string | null;
  taskId: string | null;
}

export interface Briefing {
  /** Paragraphs with simple markup. "⟦kind:id⟧" is a citation. */
  lede: string;
  todos: readonly Todo[];
  citations: readonly { kind: string; id: string; data: JsonObject }[];
}

/** One run of the agent that writes a briefing. */
interface Run {
  briefing_id: string;
  /** Clients require a thread here, but it doesn't exist: in this gateway, no thread writes briefings. */
  task_id: string;
  created_at: string;
  completed_at: string | null;
  status?: 'failed';
}

/** The agent's daily briefing for each user: a summary of the day, and tasks. */
export class Briefings {
  /** `written` is the run that produced `briefing`. */
  readonly #values: UserValues<{ run: Run | null; written: Run | null; briefing: Briefing | null }>;
  #mustFail = false;

  constructor(
    private readonly gateway: Gateway,
    private readonly threads: Threads,
    private readonly integrations: Integrations,
  ) {
    this.#values = new UserValues(gateway.store, 'briefings', { run: null, written: null, briefing: null });
  }

  /** Returns the latest briefing. A run that should be done by now is completed first. */
  latest(userId: string) {
    const { run, briefing } = this.#values.get(userId);
    const isWriting = run && !run.completed_at;
    if (!isWriting || this.gateway.clock.now() < Date.parse(run.created_at) + WRITING_MS) return { run, briefing };
    if (this.#mustFail) return this.#fail(userId, run);
    return this.publish(userId, run, this.#write(userId, briefing?.todos ?? []));
  }

  /** Makes the current run fail, or else the next one. */
  failOnce() {
    this.#mustFail = true;
  }

  todosOf(userId: string): readonly Todo[] {
    return this.latest(userId).briefing?.todos ?? [];
  }

  begin(userId: string): Run {
    const { run } = this.latest(userId);
    if (run && !run.completed_at) return run;
    const { clock, newId } = this.gateway;
    const next = { briefing_id: newId(), task_id: newId(), created_at: clock.timestamp(), completed_at: null };
    this.#values.change(userId, { run: next });
    return next;
  }

  publish(userId: string, run: Run, briefing: Briefing) {
    const written = { ...run, completed_at: this.gateway.clock.timestamp() };
    return this.#values.change(userId, { run: written, written, briefing });
  }

  changeTodos(userId: string, change: (todos: readonly Todo[]) => readonly Todo[]) {
    const { briefing } = this.latest(userId);
    if (!briefing) throw new GatewayError(404, 'BRIEFING_NOT_FOUND', 'There is no briefing yet.');
    const todos = change(briefing.todos);
    this.#values.change(userId, { briefing: { ...briefing, todos } });
    return { todos };
  }

  /** Ends a run without a result. The previous briefing stays, with its own time. */
  #fail(userId: string, run: Run) {
    this.#mustFail = false;
    const { written } = this.#values.get(userId);
    const completed_at = this.gateway.clock.timestamp();
    return this.#values.change(userId, { run: { ...(written ?? run), completed_at, status: 'failed' } });
  }

  #write(userId: string, todos: readonly Todo[]): Briefing {
    const { clock, newId } = this.gateway;
    const threads = this.threads.records.list(userId).filter(({ kind }) => kind === 'interactive');
    const waiting = threads.filter(waitsForUser);
    const done = threads.filter(wasDoneSince(clock.now() - DAY_MS));
    const news = itemsFor(userId, this.integrations).filter(({ kind }) => kind !== 'url');
    const paragraphs = [
      waiting.length > 0 ? `These wait for an answer of yours: ${titles(waiting)}.` : 'Nothing waits for you.',
      done.length > 0 && `Since yesterday I have finished ${titles(done)}.`,
      news.length > 0 && `Elsewhere, have a look at ${enumerate(news.map(({ kind, key }) => `⟦${kind}:${key}⟧`))}.`,
    ];
    const suggested = waiting.filter(({ id }) => !todos.some(({ taskId }) => taskId === id));
    return {
      lede: paragraphs.filter(Boolean).join('\n\n'),
      todos: [...todos, ...suggested.map((thread) => ({ ...suggestAnswer(thread), id: newId() }))],
      citations: news.map(cite),
    };
  }
}

export const newTodo = {
  source: 'user',
  bucket: 'active',
  pinned: false,
  detail: null,
  origin: null,
  who: null,
  taskId: null,
} as const;

const suggestAnswer = ({ id, title, prompt }: Thread): Omit<Todo, 'id'> => ({
  ...newTodo,
  text: `Answer in “${title ?? prompt}”`,
  source: 'suggested',
  origin: 'vorn',
  taskId: id,
});

const waitsForUser = ({ suspended_reason }: Thread) =>
  suspended_reason === 'awaiting_user_input' || suspended_reason === 'awaiting_approval';

const wasDoneSince =
  (time: number) =>
  ({ status, completed_at }: Thread) =>
    status === 'completed' && completed_at !== null && Date.parse(completed_at) > time;

const enumerate = (parts: readonly string[]) => new Intl.ListFormat('en').format(parts);
const titles = (threads: readonly Thread[]) => enumerate(threads.map(({ title, prompt }) => `**${title ?? prompt}**`));
