import { OperationError } from './operation';

/** Checks and returns a member of an operation's input. `value` is undefined if the member is missing. */
export type Field<T> = (value: unknown, name: string) => T;

type Members<Fields> = { [Name in keyof Fields]: Fields[Name] extends Field<infer T> ? T : never };

/** Checks an object. An unknown member is refused, so that nothing the caller asks for is silently ignored. */
export function record<Fields extends Record<string, Field<unknown>>>(fields: Fields): Field<Members<Fields>> {
  return (value, name) => {
    if (typeof value !== 'object' || value === null || Array.isArray(value)) return refuse(name, 'an object');
    const given = new Map<string, unknown>(Object.entries(value));
    for (const member of given.keys()) {
      if (!Object.hasOwn(fields, member)) throw new OperationError('invalid_input', `"${member}" is not known`);
    }
    const members = Object.entries(fields).map(([member, field]) => [member, field(given.get(member), member)]);
    return Object.fromEntries(members) as Members<Fields>;
  };
}

/** A member that may be missing, and then has a default. Null is refused. */
export const optional =
  <T>(field: Field<T>, fallback: T): Field<T> =>
  (value, name) =>
    value === undefined ? fallback : field(value, name);

/** A member that may be missing or null. Both mean the same. */
export const nullable =
  <T>(field: Field<T>): Field<T | null> =>
  (value, name) =>
    value === undefined || value === null ? null : field(value, name);

export const text: Field<string> = (value, name) => (typeof value === 'string' ? value : refuse(name, 'a text'));

export const flag: Field<boolean> = (value, name) =>
  typeof value === 'boolean' ? value : refuse(name, 'true or false');

export const whole =
  (least = Number.MIN_SAFE_INTEGER, most = Number.MAX_SAFE_INTEGER): Field<number> =>
  (value, name) => {
    if (Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most) return value as number;
    const from = least > Number.MIN_SAFE_INTEGER ? ` from ${least}` : '';
    return refuse(name, `a whole number${from}${most < Number.MAX_SAFE_INTEGER ? ` to ${most}` : ''}`);
  };

export const list =
  <T>(field: Field<T>, least = 0, most = Number.MAX_SAFE_INTEGER): Field<T[]> =>
  (value, name) =>
    Array.isArray(value) && value.length >= least && value.length <= most
      ? value.map((element) => field(element, name))
      : refuse(name, most < Number.MAX_SAFE_INTEGER ? `a list of ${least} to ${most}` : 'a list');

function refuse(name: string, expected: string): never {
  throw new OperationError('invalid_input', `"${name}" must be ${expected}`);
}
