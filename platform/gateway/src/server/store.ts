import * as fs from 'node:fs';
import { dirname } from 'node:path';

/** Named tables of JSON values. Don't modify a value: write a new one. */
export interface Store {
  read<Value>(table: string): ReadonlyMap<string, Value>;
  /** Writes to the file before it returns. Without a value, the key is deleted. */
  write(table: string, key: string, value?: object): void;
  /** Returns the names of the tables with this prefix. */
  tables(prefix: string): string[];
  close(): void;
}

type Tables = Map<string, Map<string, unknown>>;
type Change = [table: string, key: string, value?: unknown];

const NO_ROWS: ReadonlyMap<string, unknown> = new Map();
const SYNC_DELAY_MS = 1000;

/** `place` is a file, or "memory" for a state that ends with the process. */
export function openStore(place: string): Store {
  const tables: Tables = new Map();
  const file = place === 'memory' ? null : openChangeFile(place, tables);
  return {
    read: <Value>(table: string) => (tables.get(table) ?? NO_ROWS) as ReadonlyMap<string, Value>,
    write(table, key, value) {
      const change: Change = value === undefined ? [table, key] : [table, key, value];
      file?.append(change);
      apply(tables, change);
    },
    tables: (prefix) => [...tables.keys()].filter((name) => name.startsWith(prefix)),
    close: () => file?.close(),
  };
}

function apply(tables: Tables, [name, key, value]: Change) {
  const table = tables.get(name) ?? new Map<string, unknown>();
  tables.set(name, table);
  if (value === undefined) table.delete(key);
  else table.set(key, value);
}

/**
 * Opens a file that has a change in each line. A write therefore only costs as much as its change, and a killed process
 * leaves at most one incomplete line. Changes that were replaced by later ones are removed at the next start.
 */
function openChangeFile(path: string, tables: Tables) {
  fs.mkdirSync(dirname(path), { recursive: true });
  let size = load(path, tables);
  const descriptor = fs.openSync(path, 'a', 0o600);
  const { ino } = fs.statSync(path);
  let sync: ReturnType<typeof setTimeout> | null = null;
  let open = true;

  return {
    append(change: Change) {
      const now = fs.statSync(path, { throwIfNoEntry: false });
      if (now?.ino !== ino || now.size !== size) throw new Error(`Another process has changed ${path}.`);
      try {
        size += writeLine(descriptor, change);
      } catch (error) {
        fs.ftruncateSync(descriptor, size);
        throw error;
      }
      // If the process is killed, nothing is lost. A power cut can only lose the changes of this interval.
      sync ??= setTimeout(() => {
        sync = null;
        fs.fdatasync(descriptor, (error) => {
          if (error && open) console.error(`Could not bring ${path} to the disk:`, error);
        });
      }, SYNC_DELAY_MS).unref();
    },
    close() {
      open = false;
      if (sync) clearTimeout(sync);
      fs.fsyncSync(descriptor);
      fs.closeSync(descriptor);
    },
  };
}

function writeLine(descriptor: number, change: Change): number {
  const line = Buffer.from(`${JSON.stringify(change)}\n`);
  for (let written = 0; written < line.length; ) written += fs.writeSync(descriptor, line, written);
  return line.length;
}

/** Reads the changes into the tables and returns the file's size. */
function load(path: string, tables: Tables): number {
  const bytes = readIfThere(path);
  let changes = 0;
  let start = 0;
  for (let end = bytes.indexOf('\n'); end >= 0; end = bytes.indexOf('\n', start)) {
    const change = parseChange(bytes.toString('utf8', start, end));
    if (!change) break;
    apply(tables, change);
    changes++;
    start = end + 1;
  }
  if (bytes.indexOf('\n', start) >= 0) {
    fs.copyFileSync(path, `${path}.damaged`);
    console.error(`${path} is damaged from byte ${start} on. It goes on without the rest; ${path}.damaged is a copy.`);
  }
  const kept = [...tables.values()].reduce((sum, table) => sum + table.size, 0);
  return start < bytes.length || changes > 2 * kept ? rewrite(path, tables) : bytes.length;
}

function readIfThere(path: string): Buffer {
  try {
    return fs.readFileSync(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return Buffer.alloc(0);
    throw error;
  }
}

function parseChange(line: string): Change | null {
  try {
    const change = JSON.parse(line);
    return Array.isArray(change) && typeof change[0] === 'string' && typeof change[1] === 'string'
      ? (change as Change)
      : null;
  } catch {
    return null;
  }
}

/** Replaces the file in one step, so that it is always complete, even if the process ends here. */
function rewrite(path: string, tables: Tables): number {
  const next = `${path}.next`;
  const descriptor = fs.openSync(next, 'w', 0o600);
  let size = 0;
  for (const [name, table] of tables) {
    for (const [key, value] of table) size += writeLine(descriptor, [name, key, value]);
  }
  fs.fsyncSync(descriptor);
  fs.closeSync(descriptor);
  fs.renameSync(next, path);
  return size;
}
