import { z } from '@vorn/gateway-api/z';

// Connected services can send records of issues and pages in any shape. A member of an unexpected type counts as
// missing, so that the rest can still be shown.
//
// Missing members have a default besides: `catch` alone would create an error for each, which takes twenty times as
// long.

export const text = z.string().default('').catch('');
export const textOrNull = z.string().nullable().default(null).catch(null);
export const numberOrNull = z.number().nullable().default(null).catch(null);

/** Limits names and titles. No line has room for more, and a megabyte in one would freeze the window for seconds. */
const SHORT_CHARS = 1000;
const shorten = (long: string) => long.slice(0, SHORT_CHARS);
export const shortText = z.string().transform(shorten).default('').catch('');
export const shortTextOrNull = z.string().transform(shorten).nullable().default(null).catch(null);

/** Limits descriptions and comments to as much as GitHub takes. */
const LONG_CHARS = 65_536;
export const cutProse = (long: string) => long.slice(0, LONG_CHARS);
export const prose = z.string().transform(cutProse).default('').catch('');

/** Reads a list without the entries that the schema refuses. */
export const listOf = <T extends z.ZodType>(schema: T) =>
  z
    .array(z.unknown())
    .catch([])
    .transform((entries) =>
      entries.flatMap((entry): z.output<T>[] => {
        const read = schema.safeParse(entry);
        return read.success ? [read.data] : [];
      }),
    );
export const texts = listOf(z.string().transform(shorten));

/** Reads a record with a schema whose members all accept anything. */
export function readOutsideRecord<T extends z.ZodType>(schema: T, record: unknown): z.output<T> {
  return schema.safeParse(record).data ?? schema.parse({});
}

// These read single members, for lists with thousands of records: a schema would take twenty times as long.

export const asText = (value: unknown) => (typeof value === 'string' ? value : undefined);
export const asShortText = (value: unknown) => asText(value)?.slice(0, SHORT_CHARS);
export const asNumber = (value: unknown) => (Number.isFinite(value) ? (value as number) : undefined);
export const asList = (value: unknown): readonly unknown[] | undefined => (Array.isArray(value) ? value : undefined);
export const asRecord = (value: unknown) =>
  typeof value === 'object' && value && !Array.isArray(value)
    ? (value as Readonly<Record<string, unknown>>)
    : undefined;
