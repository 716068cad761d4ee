import { isList, isObject, isText, type JsonObject } from '../../server/fields';
import type { PlayedCall } from '../played-calls';

/** Values that replace a field. None of them is what clients expect there. */
export const oddities: ReadonlyMap<string, unknown> = new Map<string, unknown>([
  ['missing', undefined],
  ['null', null],
  ['a number', 1e21],
  ['an object', { toString: 1 }],
  ['a list', [null, { id: 1 }]],
  ['a megabyte', 'goat <'.repeat(2 ** 20 / 6)],
]);

export type Path = readonly (string | number)[];

/** Returns the paths of all fields, at every depth. */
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

/**
 * Returns the call once for each oddity. The oddity replaces every fifth field of the answer; one that is text replaces
 * the longest text.
 */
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
    const places = isText(oddity) ? longest : fifths.reverse(); // inner fields first: outer ones are replaced whole
    const broken = places.reduce((answer, path) => breakField(answer, path, oddity), structured as JsonObject);
    return { ...call, result: 'See below.', metadata: { ...metadata, structured: broken } };
  });
}
