/*
 * Describes copying a file or syncing a folder: one strict input for both versions, and results
 * told apart by `variant`. The versions differ in whether the answer for a missing source names
 * that source.
 */
import { z } from '@vorn/gateway-api/z';
import { count, type OperationVersion, variant } from './record-parts';

export const FsCopyCopiedFileV1Schema = variant('copied_file', { source: z.string(), destination: z.string() });
export const FsCopySyncedTreeV1Schema = variant('synced_tree', { changed: count, deleted: count });
export const FsCopySourceNotFoundV1Schema = variant('source_not_found', {});
export const FsCopySourceNotFoundV2Schema = variant('source_not_found', { source: z.string() });

export function fsCopyVersions(): OperationVersion[] {
  const input = z.strictObject({
    source: z.string(),
    destination: z.string(),
    /** Removes what the source does not have. */
    delete_extraneous: z.boolean().default(false),
    /** Patterns of relative paths that are neither copied nor deleted. */
    exclude: z.array(z.string()).default([]),
  });
  // Oldest first. `{ variant: 'source_not_found' }` fits the first version alone; with `source:
  // '/a'` it fits the second alone.
  return [FsCopySourceNotFoundV1Schema, FsCopySourceNotFoundV2Schema].map((notFound) => ({
    input,
    result: z.discriminatedUnion('variant', [FsCopyCopiedFileV1Schema, FsCopySyncedTreeV1Schema, notFound]),
  }));
}
