/*
 * Describes creating a folder: a strict input with its path, and an answer that gives the created
 * path or says that it already exists.
 */
import { z } from '@vorn/gateway-api/z';
import { type OperationVersion, variant } from './record-parts';

export const FsMkdirCreatedV1Schema = variant('created', { path: z.string() });
export const FsMkdirAlreadyExistsV1Schema = variant('already_exists', {});

export const FsMkdirResultV1Schema = z.discriminatedUnion('variant', [
  FsMkdirCreatedV1Schema,
  FsMkdirAlreadyExistsV1Schema,
]);

/**
 * No field needs another name, so callers get the wire form.
 */
export const FsMkdirResultSchema = FsMkdirResultV1Schema;

export function fsMkdirVersions(): OperationVersion[] {
  return [{ version: 1, input: z.strictObject({ path: z.string() }), result: FsMkdirResultV1Schema }];
}
