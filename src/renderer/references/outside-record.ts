import { z } from '@vorn/gateway-api/z';

// What connected services tell of an issue or a page comes as it is, in any shape. A member of another type than expected
// counts as missing, so that the rest can still be shown.

export const text = z.string().catch('');
export const textOrNull = z.string().nullable().catch(null);
export const numberOrNull = z.number().nullable().catch(null);
export const texts = z
  .array(z.unknown())
  .catch([])
  .transform((items) => items.filter((item) => typeof item === 'string'));

/** For a schema whose members all accept anything. */
export function readOutsideRecord<T extends z.ZodType>(schema: T, record: unknown): z.output<T> {
  return schema.safeParse(record).data ?? schema.parse({});
}
