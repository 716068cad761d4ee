import type { TodoItem, TodoPatch } from '@vorn/gateway-api/dashboard';

interface Options {
  /** Names a to-do until the service has given it an id. */
  mintId: () => string;
  /** The list as it is to be shown, after each change. */
  onChange: (todos: TodoItem[]) => void;
  /** Answers crossed each other: only a new one tells the whole truth. */
  readAgain: () => void;
}

type Edit = (todos: TodoItem[]) => TodoItem[];

/**
 * The briefing's to-dos while the user edits them. Every write answers the whole list, but writes overlap, and a list
 * that was on its way at the same time may lack what another one did: then only the written to-do is taken from it.
 */
export class TodoEdits {
  /** As the service last told them. */
  private known: TodoItem[] = [];
  private readonly pending = new Set<Edit>();
  /** The last write of each to-do, for which the next one waits; it gives false when the service never got the to-do. */
  private readonly writes = new Map<string, Promise<boolean>>();
  /** The ids that the service gave to new to-dos, by the ids that they had before. */
  private readonly givenIds = new Map<string, string>();
  private lastAdd: Promise<unknown> = Promise.resolve();
  private started = 0;
  private mustReadAgain = false;

  constructor(private readonly options: Options) {}

  /** Call it before asking for the list, and what it returns with the answer: that tells what to show. */
  beginRead(): (todos: TodoItem[]) => TodoItem[] {
    const isWhole = this.watchWrites();
    return (todos) => {
      if (isWhole()) this.known = todos;
      else this.mustReadAgain = true;
      return this.current;
    };
  }

  async add({ text, detail }: Pick<TodoItem, 'text' | 'detail'>, send: () => Promise<TodoItem[]>) {
    const id = this.options.mintId();
    const isNew = { origin: undefined, who: undefined, threadId: undefined };
    const todo: TodoItem = { id, text, detail, source: 'user', bucket: 'active', pinned: false, ...isNew };
    const previous = this.lastAdd;
    const written = this.write(
      (todos) => [...todos, todo],
      async () => {
        // One at a time: the new to-do is told from the others by being new.
        await previous;
        const before = new Set(this.known.map((known) => known.id));
        const todos = await send();
        const fresh = todos.filter((known) => known.source === 'user' && !before.has(known.id));
        const own = fresh.find((known) => known.text === text) ?? fresh.at(-1);
        if (own) this.givenIds.set(id, own.id);
        return { todos, own };
      },
    );
    const isAdded = written.then(
      () => true,
      () => false,
    );
    this.writes.set(id, isAdded);
    this.lastAdd = isAdded;
    await written;
  }

  async patch(id: string, patch: TodoPatch, send: (givenId: string) => Promise<TodoItem[]>) {
    const exists = this.writes.get(id) ?? Promise.resolve(true);
    const isOwn = (todo: TodoItem) => todo.id === (this.givenIds.get(id) ?? id) || todo.id === id;
    const written = this.write(
      (todos) => todos.map((todo) => (isOwn(todo) ? { ...todo, ...patch } : todo)),
      async () => {
        if (!(await exists)) throw new Error('The to-do could not be added.');
        const todos = await send(this.givenIds.get(id) ?? id);
        return { todos, own: todos.find(isOwn) };
      },
    );
    this.writes.set(
      id,
      written.then(
        () => true,
        () => exists,
      ),
    );
    await written;
  }

  private async write(edit: Edit, send: () => Promise<{ todos: TodoItem[]; own: TodoItem | undefined }>) {
    const isAlone = this.watchWrites();
    this.started += 1;
    this.pending.add(edit);
    this.options.onChange(this.current);
    try {
      const { todos, own } = await send();
      if (isAlone(edit)) this.known = todos;
      else {
        this.mustReadAgain = true;
        if (own) this.known = withTodo(this.known, own);
      }
    } finally {
      this.pending.delete(edit);
      this.options.onChange(this.current);
      if (this.mustReadAgain && this.pending.size === 0) {
        this.mustReadAgain = false;
        this.options.readAgain();
      }
    }
  }

  /** Answers whether no write but `own` has been under way since. */
  private watchWrites(): (own?: Edit) => boolean {
    const wasQuiet = this.pending.size === 0;
    const { started } = this;
    return (own) => wasQuiet && this.started === started + (own ? 1 : 0);
  }

  private get current(): TodoItem[] {
    return [...this.pending].reduce((todos, edit) => edit(todos), this.known);
  }
}

function withTodo(todos: TodoItem[], next: TodoItem): TodoItem[] {
  const index = todos.findIndex(({ id }) => id === next.id);
  return index < 0 ? [...todos, next] : todos.with(index, next);
}
