/*
 * Holds the quick readers to the results of the schema library. A record that fits the schema is
 * changed in one place at a time, and both ways of reading must agree on each variant, in data and
 * in issues. Two further tests cover recursive schemas and asynchronous transforms.
 */
import { expect, test } from 'vitest';
import { quick } from './quick-schema';
import { nullable, nullableUuid, uuid } from './wire';
import { z } from './z';

/**
 * This record has to fit the schema below. If a member without a fallback stopped fitting, nearly
 * all variants would be refused, and differences in accepted data would go unseen.
 */
const wire = {
  id: '3f1c2b4a-0000-4000-8000-000000000001',
  parent: null,
  name: 'Ada',
  mail: 'ada@example.com',
  size: 1.5,
  count: 3,
  left: 0,
  lines: 1,
  ratio: 0.5,
  on: true,
  state: 'open',
  note: 'x',
  extra: { any: ['thing'] },
  tags: ['a', 'b'],
  pins: { a: { n: 1 }, b: {} },
  folders: { '3f1c2b4a-0000-4000-8000-000000000001': '/home' },
  author: { name: ' Ada ' },
  origin: { place: 'here' },
  page: { kind: 'text', text: 'hello' },
  target: { type: 'one', id: 7 },
  answer: ['yes'],
  block: { text: 'hello' },
};

/** A schema with every form that records use, and some forms that only the library can read. */
const schema = z
  .object({
    id: uuid,
    parent: nullableUuid,
    name: z.string(),
    mail: z.email(),
    size: z.number(),
    count: z.int(),
    left: z.int().min(0),
    lines: z.number().min(1),
    ratio: z.number().gt(0).max(1),
    on: z.boolean().default(false),
    state: z.enum(['open', 'closed']).catch('closed'),
    note: z.string().nullish(),
    extra: z.unknown(),
    tags: z.array(z.string()).default([]),
    pins: z.record(z.string(), z.object({ n: z.number().optional() })),
    folders: z.record(uuid, z.string()),
    author: z
      .object({
        name: z
          .string()
          .optional()
          .transform((name) => name?.trim()),
      })
      .catch({ name: 'nobody' }),
    origin: z.strictObject({ place: z.string(), why: z.string().optional() }).catch({ place: 'unknown' }),
    page: z
      .discriminatedUnion('kind', [
        z.object({ kind: z.literal('text').optional(), text: z.string().exactOptional() }),
        z.object({ kind: z.literal('link').optional(), url: z.string() }),
      ])
      .catch({ url: '' }),
    target: z
      .discriminatedUnion('type', [
        z.object({ type: z.literal('one'), id: z.number() }).transform(({ id }) => ({ ids: [id] })),
        z.object({ type: z.literal('none') }),
      ])
      .nullable()
      .catch(null),
    answer: nullable(z.union([z.string(), z.array(z.string())])),
    block: z.preprocess(
      (block) => ({ kind: 'text', ...Object(block) }),
      z.object({ kind: z.string(), text: z.string() }),
    ),
  })
  .transform(({ name, ...rest }) => ({ ...rest, title: name }));

/**
 * Stands for deleting the key. `undefined` cannot, as it is tried as a value too: an absent key
 * and one that holds `undefined` may read differently.
 */
const MISSING = Symbol('missing');

/** The value, and copies of it that differ in one place. */
function* variants(value: unknown): Generator<unknown> {
  yield value;
  if (typeof value !== 'object' || value === null) return;
  if (!Array.isArray(value)) yield { ...value, unheardOf: 1 };
  // Recursion carries the change to any depth: a variant of `pins.a` is put into a copy of `pins`,
  // and that into a copy of the whole record.
  for (const [key, member] of Object.entries(value)) {
    for (const other of [...variants(member), MISSING, undefined, null, 'x', -1, 0.5, Infinity, true, {}, []]) {
      // A shallow copy is enough, since one key is replaced and nothing nested is written to.
      // Deleting from an array leaves a hole and keeps its length.
      const copy = Array.isArray(value) ? [...value] : { ...value };
      if (other === MISSING) Reflect.deleteProperty(copy, key);
      else Reflect.set(copy, key, other);
      yield copy;
    }
  }
}

test('a quick schema reads, and refuses, exactly what the schema does', () => {
  const outcomes = new Set<boolean>();
  for (const variant of [...variants(wire), null, 'text', []]) {
    const expected = schema.safeParse(variant);
    // `quick` remembers the schema it made, so the readers are built in the first round and reused
    // afterwards.
    const actual = quick(schema).safeParse(variant);
    outcomes.add(expected.success);
    // The strict comparison also tells a key that holds `undefined` from an absent one, which
    // `toEqual` would let pass.
    expect({ data: actual.data, issues: actual.error?.issues }).toStrictEqual({
      data: expected.data,
      issues: expected.error?.issues,
    });
  }
  // Both outcomes must have occurred; otherwise the loop would have compared only successes or
  // only refusals.
  expect(outcomes.size).toBe(2);
});

test('a schema that contains itself is read by the library', () => {
  const Folder = z.object({
    name: z.string(),
    // The getter puts off the use of `Folder` until the constant has its value.
    get folders() {
      return z.array(Folder).default([]);
    },
  });
  expect(quick(Folder).parse({ name: 'a', folders: [{ name: 'b' }] })).toEqual({
    name: 'a',
    folders: [{ name: 'b', folders: [] }],
  });
});

// The quick reader runs the transform, sees a promise and gives up; the library then reads the
// value again and throws.
test('a transform that answers later is refused', () => {
  const later = z.string().transform(async (text) => text);
  expect(() => quick(later).safeParse('x')).toThrow();
});
