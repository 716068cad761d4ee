import type { Clock } from '@vorn/gateway-api/clock';
import type { TodoItem, TodoPatch } from '@vorn/gateway-api/dashboard';
import { mayHaveArrived } from '../sending/delivery';
import { isSameData } from '../store/same-data';
import { takeTurns } from '../store/turns';

interface Options {
  clock: Clock;
  /** Names a to-do until the service has given it an id. */
  mintId: () => string;
  /** The list as it is to be shown, after each change. */
  onChange: (todos: TodoItem[]) => void;
  /** Asks the service for the list. */
  read: () => Promise<TodoItem[]>;
  /** Asks for the list once more, and shows it. */
  readAgain: () => void;
}

type Edit = (todos: TodoItem[]) => TodoItem[];
type Turns = ReturnType<typeof takeTurns>;

/**
 * The briefing's to-dos while the user edits them. Every write answers the whole list, but writes overlap, and a list
 * that was on its way at the same time may lack what another one did: only the written to-do is taken from it.
 */
export class TodoEdits {
  /** As the service last told them. */
  private known: TodoItem[] = [];
  private readonly pending = new Set<Edit>();
  private readonly addInTurn: Turns;
  /** The writes of each to-do follow one another. */
  private readonly turnsById = new Map<string, Turns>();
  /** Resolve to the ids that the service gives to new to-dos, by the ids that they have here; to null when it took none. */
  private readonly givenIds = new Map<string, Promise<string | null>>();
  /** And the other way round: a new to-do keeps the id that it was first shown with, so what is open of it stays open. */
  private readonly shownIds = new Map<string, string>();
  private writeCount = 0;
  /** The last list was read while something was written: only a new reading tells the whole truth. */
  private isOutdated = false;

  constructor(private readonly options: Options) {
    this.addInTurn = takeTurns(options.clock);
  }

  /** Call it before asking for the list, and what it returns with the answer: that tells what to show. */
  beginRead(): (todos: TodoItem[]) => TodoItem[] {
    const { writeCount } = this;
    const wasQuiet = this.pending.size === 0;
    return (todos) => {
      this.isOutdated = !wasQuiet || writeCount !== this.writeCount;
      if (!this.isOutdated) this.known = this.asShown(todos);
      this.readAgainOnceQuiet();
      return this.current;
    };
  }

  async add({ text, detail }: Pick<TodoItem, 'text' | 'detail'>, send: () => Promise<TodoItem[]>) {
    const id = this.options.mintId();
    const todo: TodoItem = {
      id,
      text,
      detail,
      source: 'user',
      bucket: 'active',
      pinned: false,
      origin: undefined,
      who: undefined,
      threadId: undefined,
    };
    // One at a time: the new to-do is told from the others by being new.
    const sending = this.addInTurn(async () => {
      const todos = await send().catch(async (error) => {
        // With its answer lost, the user would write it once more.
        const todos = mayHaveArrived(error) ? await this.options.read().catch(() => []) : [];
        if (this.newOf(todos).some((other) => other.text === text)) return todos;
        throw error;
      });
      const fresh = this.newOf(todos);
      const own = fresh.find((other) => other.text === text) ?? fresh.at(-1);
      if (own) this.shownIds.set(own.id, id);
      return { todos, givenId: own?.id ?? null };
    });
    this.givenIds.set(
      id,
      sending.then(
        ({ givenId }) => givenId,
        () => null,
      ),
    );
    await this.write(
      id,
      (todos) => [...todos, todo],
      async () => (await sending).todos,
    );
  }

  /** Those that the user has written since the service last told of them. */
  private newOf(todos: TodoItem[]): TodoItem[] {
    return this.asShown(todos).filter(
      (other) => other.source === 'user' && !this.known.some(({ id }) => id === other.id),
    );
  }

  /** Returns false when there is nothing to change: the service didn't take the to-do when it was new. */
  async patch(id: string, patch: TodoPatch, send: (givenId: string) => Promise<TodoItem[]>): Promise<boolean> {
    return this.write(
      id,
      (todos) => todos.map((todo) => (todo.id === id ? { ...todo, ...patch } : todo)),
      async () => {
        const givenId = await this.givenId(id);
        return givenId === null ? null : send(givenId);
      },
    );
  }

  /** What the service calls the to-do, as soon as it does. Null: it didn't take it. */
  async givenId(id: string): Promise<string | null> {
    const given = await this.givenIds.get(id);
    return given === undefined ? id : given;
  }

  private async write(id: string, edit: Edit, send: () => Promise<TodoItem[] | null>): Promise<boolean> {
    this.writeCount += 1;
    this.pending.add(edit);
    this.options.onChange(this.current);
    try {
      const todos = await this.turnsOf(id)(send);
      if (todos) this.known = replaceTodo(this.known, id, this.asShown(todos));
      return todos !== null;
    } finally {
      this.pending.delete(edit);
      this.options.onChange(this.current);
      this.readAgainOnceQuiet();
    }
  }

  private readAgainOnceQuiet() {
    if (this.isOutdated && this.pending.size === 0) this.options.readAgain();
  }

  /** The service's list, in which what hasn't changed is the same object as before. */
  private asShown(todos: TodoItem[]): TodoItem[] {
    const known = new Map(this.known.map((todo) => [todo.id, todo]));
    return todos.map((todo) => {
      const id = this.shownIds.get(todo.id);
      const shown = id === undefined ? todo : { ...todo, id };
      const before = known.get(shown.id);
      return isSameData(before, shown) && before ? before : shown;
    });
  }

  private turnsOf(id: string): Turns {
    const turns = this.turnsById.get(id) ?? takeTurns(this.options.clock);
    this.turnsById.set(id, turns);
    return turns;
  }

  private get current(): TodoItem[] {
    return [...this.pending].reduce((todos, edit) => edit(todos), this.known);
  }
}

/** The to-do as the newer list has it, and the others as they were. */
function replaceTodo(todos: TodoItem[], id: string, newer: TodoItem[]): TodoItem[] {
  const next = newer.find((todo) => todo.id === id);
  const index = todos.findIndex((todo) => todo.id === id);
  if (!next) return todos.filter((todo) => todo.id !== id);
  return index < 0 ? [...todos, next] : todos.with(index, next);
}
