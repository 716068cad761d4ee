import { isList, isObject, isText, type JsonObject } from '../../server/fields';
import type { PlayedCall } from '../played-calls';

/** What can stand in place of a field. Nothing of it can be what clients expect there. */
export const oddities: ReadonlyMap<string, unknown> = new Map<string, unknown>([
  ['missing', undefined],
  ['null', null],
  ['a number', 1e21],
  ['an object', { toString: 1 }],
  ['a list', [null, { id: 1 }]],
  ['a megabyte', 'goat <'.repeat(2 ** 20 / 6)],
]);

export type Path = readonly (string | number)[];

/** The places of all fields, at every depth. */
export function fieldsOf(value: unknown, path: Path = []): Path[] {
  const members = isList(value)
    ? value.map((member, index) => [index, member] as const)
    : isObject(value)
      ? Object.entries(value)
      : [];
  return members.flatMap(([name, member]) => [[...path, name], ...fieldsOf(member, [...path, name])]);
}

export const valueAt = (value: unknown, path: Path): unknown =>
  path.reduce((member, name) => (member as JsonObject)[name], value);

export function breakField<Value>(value: Value, [name, ...rest]: Path, oddity: unknown): Value {
  if (name === undefined) return oddity as Value;
  const copy = (isList(value) ? [...value] : { ...value }) as Record<string | number, unknown>;
  copy[name] = breakField(copy[name], rest, oddity);
  return copy as Value;
}

/** The same call with one answer for each oddity, which stands in place of every fifth field, or of the longest text. */
export function breakFields(call: PlayedCall): PlayedCall[] {
  const { metadata } = call;
  if (!metadata || !('structured' in metadata)) return [];
  const { structured } = metadata;
  const fields = fieldsOf(structured);
  const lengthOf = (path: Path) => {
    const value = valueAt(structured, path);
    return isText(value) ? value.length : 0;
  };
  const longest = fields.toSorted((one, other) => lengthOf(other) - lengthOf(one)).slice(0, 1);
  return [...oddities.values()].map((oddity, number) => {
    const fifths = fields.filter((_, index) => index % 5 === (number + 1) % 5);
    const places = isText(oddity) ? longest : fifths.reverse(); // members first: what holds them may be gone afterwards
    const broken = places.reduce((answer, path) => breakField(answer, path, oddity), structured as JsonObject);
    return { ...call, result: 'See below.', metadata: { ...metadata, structured: broken } };
  });
}
