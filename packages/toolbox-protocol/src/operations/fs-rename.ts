/*
 * Describes a rename from `source` to `destination` in a single version, with a strict input and
 * answers told apart by `variant`. The failures carry no path, so a caller that reports one must
 * take it from its own input.
 */
import { z } from '@vorn/gateway-api/z';
import { type OperationVersion, variant } from './record-parts';

export const FsRenameRenamedV1Schema = variant('renamed', { source: z.string(), destination: z.string() });
export const FsRenameNotFoundV1Schema = variant('not_found', {});
export const FsRenameDestinationExistsV1Schema = variant('destination_exists', {});

export const FsRenameResultV1Schema = z.discriminatedUnion('variant', [
  FsRenameRenamedV1Schema,
  FsRenameNotFoundV1Schema,
  FsRenameDestinationExistsV1Schema,
]);

/**
 * Callers get the wire form, as no field needs another name.
 */
export const FsRenameResultSchema = FsRenameResultV1Schema;

export function fsRenameVersions(): OperationVersion[] {
  return [
    {
      version: 1,
      input: z.strictObject({ source: z.string(), destination: z.string() }),
      result: FsRenameResultV1Schema,
    },
  ];
}
