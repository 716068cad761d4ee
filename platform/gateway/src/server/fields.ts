import { GatewayError } from './gateway-error';

export type JsonObject = Readonly<Record<string, unknown>>;
export type Check<Value> = (value: unknown) => value is Value;

export const isText = (value: unknown) => typeof value === 'string';
export const isNumber = (value: unknown) => typeof value === 'number';
export const isFlag = (value: unknown) => typeof value === 'boolean';
export const isList = (value: unknown): value is unknown[] => Array.isArray(value);
export const isObject = (value: unknown): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
export const isUuid = (value: unknown): value is string =>
  isText(value) && /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(value);

export const isOneOf =
  <Value extends string>(...values: Value[]): Check<Value> =>
  (value): value is Value =>
    values.some((one) => one === value);
export const isListOf =
  <Value>(check: Check<Value>): Check<Value[]> =>
  (value): value is Value[] =>
    isList(value) && value.every(check);

/** Refuses what a client sends beyond what is known, so that it notices a misunderstanding. */
export function refuseUnknown(names: Iterable<string>, known: readonly string[]) {
  for (const name of names) {
    if (!known.includes(name)) throw new GatewayError(400, 'INVALID_REQUEST', `"${name}" is not known.`);
  }
}

/** The members of a JSON object from a client. Reading one that fails its check refuses the request. */
export class Fields {
  readonly #members: JsonObject;

  /** `known` are the members that it may have; null allows all. */
  constructor(value: unknown, known: readonly string[] | null) {
    if (!isObject(value)) throw new GatewayError(400, 'INVALID_REQUEST', 'A JSON object was expected.');
    if (known) refuseUnknown(Object.keys(value), known);
    this.#members = value;
  }

  /** Whether the member was sent, even as null. */
  has(name: string): boolean {
    return Object.hasOwn(this.#members, name);
  }

  /** Returns null when the member is missing or null. */
  get<Value>(name: string, check: Check<Value>): Value | null {
    const value = this.has(name) ? this.#members[name] : null;
    if (value === null || check(value)) return value;
    throw new GatewayError(400, 'INVALID_REQUEST', `The member "${name}" has the wrong form.`);
  }

  need<Value>(name: string, check: Check<Value>): Value {
    const value = this.get(name, check);
    if (value === null) throw new GatewayError(400, 'INVALID_REQUEST', `The member "${name}" is missing.`);
    return value;
  }

  /** Returns those members that were sent, as the changes for a record. */
  given<Checks extends Readonly<Record<string, Check<unknown>>>>(checks: Checks) {
    const sent = Object.entries(checks).filter(([name]) => this.has(name));
    return Object.fromEntries(sent.map(([name, check]) => [name, this.get(name, check)])) as {
      [Name in keyof Checks]?: (Checks[Name] extends Check<infer Value> ? Value : never) | null;
    };
  }
}

/** Reads a regular expression, which some settings use to say what they apply to. */
export function readPattern(source: string): RegExp {
  try {
    return new RegExp(source);
  } catch {
    throw new GatewayError(400, 'INVALID_REQUEST', `"${source}" is no regular expression.`);
  }
}
