import { z } from '@vorn/gateway-api/z';
import { count, nullableCount, type OperationVersion, variant } from './record-parts';

/** The source has the content; the destination is made to match it. */
export const SyncRoleV1Schema = z.enum(['source', 'dest']);

export const TransferSyncAppliedV1Schema = variant('applied', {
  files_changed: count,
  files_deleted: count,
  bytes: count,
});
export const TransferSyncSentV1Schema = variant('sent', {});
export const TransferSyncSourceNotFoundV1Schema = variant('source_not_found', { source: z.string() });

export function transferSyncVersions(): OperationVersion[] {
  return [
    {
      input: z.strictObject({
        /** The same on both devices. */
        sync_id: z.string(),
        role: SyncRoleV1Schema,
        local_path: z.string(),
        /** The destination sends a list of its files here for the source. A path on the gateway, like `bundle_url`. */
        manifest_url: z.string(),
        manifest_token: z.string(),
        /** The source sends the new files here for the destination. */
        bundle_url: z.string(),
        bundle_token: z.string(),
        instance_id: z.string(),
        delete_extraneous: z.boolean().default(false),
        exclude: z.array(z.string()).default([]),
        /** The largest size of the bundle. */
        max_bytes: nullableCount,
      }),
      result: z.discriminatedUnion('variant', [
        TransferSyncAppliedV1Schema,
        TransferSyncSentV1Schema,
        TransferSyncSourceNotFoundV1Schema,
      ]),
    },
  ];
}
