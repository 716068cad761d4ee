const MAX_LINES = 5000;
/** Longer lines are cut. A long stack trace fits; records that could not be read may be megabytes long. */
const MAX_LINE_LENGTH = 4000;
/** The limit for all lines together. A report contains them all, and the page is blocked while it hands them over. */
const MAX_LENGTH = 1_000_000;

/** The newest lines of a log, each with its time. */
export class LineBuffer {
  readonly #lines: string[] = [];
  #length = 0;

  constructor(private readonly max = MAX_LINES) {}

  push(line: string) {
    const added = `${new Date().toISOString()} ${cut(line)}`;
    this.#lines.push(added);
    this.#length += added.length;
    while (this.#lines.length > this.max || this.#length > MAX_LENGTH) {
      this.#length -= this.#lines.shift()?.length ?? 0;
    }
  }

  snapshot(): string {
    return this.#lines.join('\n');
  }
}

function cut(line: string): string {
  if (line.length <= MAX_LINE_LENGTH) return line;
  const start = line.slice(0, MAX_LINE_LENGTH);
  // Cuts between words: a token that is cut in half would not be recognised and removed from the log.
  const end = Math.max(start.lastIndexOf(' '), start.lastIndexOf('"'), start.lastIndexOf('\n')) + 1;
  // `join` makes a new string, since a slice would keep the whole line in memory.
  return [start.slice(0, end), `… (${line.length} characters)`].join('');
}

/** Returns the arguments of a console call as text. */
export function formatArgs(values: readonly unknown[]): string {
  return values.map(format).join(' ');
}

function format(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value instanceof Error) return `${value.name}: ${value.message}\n${value.stack ?? ''}`;
  try {
    return JSON.stringify(value) ?? '';
  } catch {
    return String(value); // a cycle, a big integer
  }
}
