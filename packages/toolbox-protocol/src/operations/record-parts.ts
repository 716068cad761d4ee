import { nullable } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';

// How a device's answers are read. Every record is closed: a member, a tag or a value that is not listed fails the whole
// answer, so that no file is ever shown or saved by a misunderstanding. A toolbox that has more to say does so in a new
// version of the operation.
//
// A result's schema without a version in its name reads the version that this client asks for, and turns it into the
// record with which the client works.
//
// In arguments, a default is what the toolbox does when the member is left out. Nothing fills it in here.

/**
 * One version of an operation. Functions make these, so that a page, which only reads results, need not build the other
 * schemas whenever it starts.
 */
export interface OperationVersion {
  /** The version's number. Only set for the version that this client sends. */
  version?: number;
  input: z.ZodType;
  result: z.ZodType;
}

export function variant<const Tag extends string, Members extends z.ZodRawShape>(tag: Tag, members: Members) {
  return z.strictObject({ variant: z.literal(tag), ...members });
}

/** A number, a size or an offset. Not limited to exact integers, which modification times in nanoseconds exceed. */
export const count = z.number().min(0);
export const countFromOne = z.number().min(1);

export const nullableCount = nullable(count);
