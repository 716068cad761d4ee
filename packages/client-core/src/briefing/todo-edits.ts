import type { TodoItem, TodoPatch } from '@vorn/gateway-api/briefing';
import type { Clock } from '@vorn/gateway-api/clock';
import type { Delivery } from '../sending/delivery';
import { isSameData } from '../store/same-data';
import { takeTurns } from '../store/take-turns';

interface Options {
  clock: Clock;
  delivery: Delivery;
  /** Names a to-do until the service has given it an id. */
  mintId: () => string;
  /** Called after each change, with the list to show. */
  onChange: (todos: TodoItem[]) => void;
  /** Asks the service for the list. Null while a new one is being written. */
  read: () => Promise<TodoItem[] | null>;
  /** Asks for the list once more, and shows it. */
  readAgain: () => void;
}

type Edit = (todos: TodoItem[]) => TodoItem[];
type Turns = ReturnType<typeof takeTurns>;

/**
 * The briefing's to-dos while the user edits them. The service answers each read and each write with the whole list. Such
 * a list may lack what was written while it was on its way. It is then left aside, and read again once all is written.
 */
export class TodoEdits {
  /** The to-dos as the service last returned them. */
  private known: TodoItem[] = [];
  private readonly pending = new Set<Edit>();
  /** Makes the writes of each to-do wait for one another. */
  private readonly turnsById = new Map<string, Turns>();
  /** The service's ids of new to-dos, by their ids in this client. Null if the service refused the to-do. */
  private readonly givenIds = new Map<string, Promise<string | null>>();
  /** The ids in this client, by the service's ids. A new to-do keeps the id with which it was first shown. */
  private readonly shownIds = new Map<string, string>();
  private writeCount = 0;
  /** Whether a list was left aside. */
  private isOutdated = false;

  constructor(private readonly options: Options) {}

  /** Call this before requesting the list, and the returned function with the answer. That returns the list to show. */
  beginRead(): (todos: TodoItem[]) => TodoItem[] {
    const isWhole = this.watchWrites();
    return (todos) => {
      this.isOutdated = !isWhole();
      if (!this.isOutdated) this.known = this.asShown(todos);
      this.readAgainOnceQuiet();
      return this.current;
    };
  }

  /** Call this before a request. Returns a function that tells whether the answered list has all that was written. */
  private watchWrites(): () => boolean {
    const { writeCount } = this;
    const wasQuiet = this.pending.size === 0;
    return () => wasQuiet && writeCount === this.writeCount;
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
    const { delivery, read } = this.options;
    // One at a time: the new to-do is the only one in the answer that wasn't there before.
    const sending = delivery
      .deliver('to-dos', {
        send,
        find: async () => {
          const todos = await read();
          if (todos === null) throw new Error('There is no list at the moment.');
          return this.newOf(todos).some((other) => other.text === text) ? todos : null;
        },
      })
      .then((todos) => {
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

  /** Returns the user's own to-dos that `known` doesn't have. Those that are done by now come from another device. */
  private newOf(todos: TodoItem[]): TodoItem[] {
    return this.asShown(todos).filter(
      ({ id, source, bucket }) =>
        source === 'user' && bucket === 'active' && !this.known.some((other) => other.id === id),
    );
  }

  /** Returns false when there is nothing to change, because the service refused the to-do when it was new. */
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

  /** Resolves to the service's id of the to-do once it has one, or to null if the service refused it. */
  async givenId(id: string): Promise<string | null> {
    const given = await this.givenIds.get(id);
    return given === undefined ? id : given;
  }

  /** Asks the service for a to-do's note. The list on show may lack what other devices wrote while to-dos are saved. */
  async storedNote(id: string): Promise<string> {
    const todos = this.asShown((await this.options.read()) ?? []);
    return [...todos, ...this.current].find((todo) => todo.id === id)?.detail ?? '';
  }

  private async write(id: string, edit: Edit, send: () => Promise<TodoItem[] | null>): Promise<boolean> {
    this.writeCount += 1;
    const isWhole = this.watchWrites();
    this.pending.add(edit);
    this.options.onChange(this.current);
    try {
      const todos = await this.turnsOf(id)(send);
      if (todos && isWhole()) this.known = this.asShown(todos);
      else if (todos) {
        this.known = edit(this.known);
        this.isOutdated = true;
      }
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

  /** Returns the service's list with the ids of this client. To-dos that haven't changed stay the same objects. */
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
