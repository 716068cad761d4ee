const MAX_LINES = 5000;
/** More than a long stack trace. Rows that can't be read are logged as they came, and may be megabytes long. */
const MAX_LINE_LENGTH = 4000;

/** The newest lines of a log, each with its time. */
export class LineBuffer {
  readonly #lines: string[] = [];

  constructor(private readonly max = MAX_LINES) {}

  push(line: string) {
    this.#lines.push(`${new Date().toISOString()} ${cut(line)}`);
    if (this.#lines.length > this.max) this.#lines.shift();
  }

  snapshot(): string {
    return this.#lines.join('\n');
  }
}

function cut(line: string): string {
  if (line.length <= MAX_LINE_LENGTH) return line;
  const start = line.slice(0, MAX_LINE_LENGTH);
  // Half a token would not be recognised as one when the log is cleared of them.
  const end = Math.max(start.lastIndexOf(' '), start.lastIndexOf('"'), start.lastIndexOf('\n')) + 1;
  // Joined, since a slice keeps all of the line in memory.
  return [start.slice(0, end), `… (${line.length} characters)`].join('');
}

/** What was handed to the console, as text. */
export function formatArgs(values: readonly unknown[]): string {
  return values.map(format).join(' ');
}

function format(value: unknown): string {
  if (typeof value === 'string') return value;
  if (value instanceof Error) return `${value.name}: ${value.message}\n${value.stack ?? ''}`;
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return String(value); // a cycle, a big integer
  }
}
