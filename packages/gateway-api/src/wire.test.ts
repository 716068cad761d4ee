/*
 * Pins down the member rules of `wire` and its id, timestamp and envelope readers. Each rule's
 * schema becomes the only member of a record, which is read without the member, with null and with
 * 7, a value that none of the schemas accepts.
 */
import { expect, test } from 'vitest';
import { quick } from './quick-schema';
import { nullable, nullableString, nullableUuid, parseEnvelope, uuid, writtenAt } from './wire';
import { z } from './z';

/**
 * Unique symbols cannot be confused with a parsed value, so a missing member stays distinct from
 * null.
 */
const ABSENT = Symbol('absent');
const FAILS = Symbol('fails');
const ID = '01890A5D-ac96-f74b-0000-ABCDEFabcdef'; // neither its version nor its variant digit is a standard one

test.each([
  { rule: 'required', schema: z.string(), absent: FAILS, null: FAILS, bad: FAILS },
  { rule: 'optional', schema: z.string().optional(), absent: ABSENT, null: FAILS, bad: FAILS },
  { rule: 'default', schema: z.string().default('x'), absent: 'x', null: FAILS, bad: FAILS },
  { rule: 'nullable', schema: nullableString, absent: null, null: null, bad: FAILS },
  { rule: 'nullish', schema: z.string().nullish(), absent: ABSENT, null: null, bad: FAILS },
  { rule: 'fallback', schema: z.enum(['a', 'x']).catch('x'), absent: 'x', null: 'x', bad: 'x' },
  { rule: 'nullable uuid', schema: nullableUuid, absent: null, null: null, bad: null },
  { rule: 'nested fallback', schema: nullable(z.object({ a: uuid })).catch(null), absent: null, null: null, bad: null },
])('a member under the rule "$rule"', ({ schema, ...expected }) => {
  const record = z.object({ member: schema as z.ZodType });
  const read = (wire: object) => {
    const parsed = record.safeParse(wire);
    if (!parsed.success) return FAILS;
    // `in` would count a member set to undefined as present, so "stays absent" means that the key
    // itself is missing.
    return 'member' in parsed.data ? parsed.data.member : ABSENT;
  };
  expect(read({})).toBe(expected.absent);
  expect(read({ member: null })).toBe(expected.null);
  expect(read({ member: 7 })).toBe(expected.bad);
});

test('an id is any hyphenated text of 32 hex digits', () => {
  expect(uuid.parse(ID)).toBe(ID);
  expect(uuid.safeParse(ID.replaceAll('-', '')).success).toBe(false);
  expect(uuid.safeParse(`${ID} `).success).toBe(false);
});

test.each([
  ['2026-05-01T08:00:00.123456+00:00', true],
  ['2026-05-01 08:00:00Z', true],
  ['2026-13-01T08:00:00Z', false],
  ['soon', false],
  ['', false],
])('"%s" tells when a record was written: %s', (text, isDate) => {
  // Only the leading date is matched: month 13 fails, while a space in place of `T` passes. The
  // `quick` form must agree with the plain schema.
  for (const schema of [writtenAt, quick(writtenAt)]) expect(schema.safeParse(text).success).toBe(isDate);
});

test('a reply that is one record fails the call when it does not fit', () => {
  expect(parseEnvelope({ task: ID, other: 1 }, 'task', uuid)).toBe(ID);
  expect(() => parseEnvelope({ task: 'nope' }, 'task', uuid)).toThrow(z.ZodError);
  // A bare id is not an object, so it fails even though the id itself is valid.
  expect(() => parseEnvelope(ID, 'task', uuid)).toThrow(z.ZodError);
});
