import { z } from './z';

// How gateway records are read.
//
// A record definition is `z.object({ wire members }).transform((wire) => ({ in-memory record }))`: snake_case in,
// camelCase out, and the wire's "task" becomes a thread. A few small records keep their wire names and need no
// transform. Each member follows one of these rules:
//
//   rule         written as             member absent   member null   another value that does not fit
//   required     T                      record fails    record fails  record fails
//   optional     T.optional()           stays absent    record fails  record fails
//   default X    T.default(X)           X               record fails  record fails
//   nullable     nullable(T)            null            null          record fails
//   nullish      T.nullish()            stays absent    stays null    record fails
//   fallback X   T.catch(X)             X               X             X
//
// An enumeration that a newer gateway may extend is `z.enum(VALUES).catch('unknown')`: a new value never costs the
// user the record. Timestamps stay the text that the gateway sent.

/** Any hyphenated text of 32 hex digits: `z.uuid()` would refuse ids for their version digit. */
export const uuid = z.guid();

/** When a record was last written. Versions are compared by this text, so it must be a date. */
export const writtenAt = z.stringFormat('date', /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])/);

export function nullable<T extends z.ZodType>(schema: T) {
  return schema.nullable().default(null);
}

export const nullableString = nullable(z.string());

/** Null also for a malformed id. */
export const nullableUuid = uuid.nullable().catch(null);

/** Reads the single record under `key` of a reply. One that does not fit fails the call. */
export function parseEnvelope<T extends z.ZodType>(json: unknown, key: string, schema: T): z.output<T> {
  return z.object({ [key]: schema }).parse(json)[key] as z.output<T>;
}
