import { z } from '@vorn/gateway-api/z';
import { nullableReadToken } from './fs-shared';
import { count, countFromOne, type OperationVersion, variant } from './record-parts';

export const FetchIdentityV1Schema = z.strictObject({ kind: z.literal('identity') });
export const FetchImageV1Schema = z.strictObject({
  kind: z.literal('image'),
  /** The limit for the longer side. */
  max_dimension_px: countFromOne,
  max_bytes: countFromOne,
});
export const FetchEncodingV1Schema = z.discriminatedUnion('kind', [FetchIdentityV1Schema, FetchImageV1Schema]);

/** Only "ok" comes with the file's content. */
export const FetchOutcomeV1Schema = z.enum([
  'ok',
  'unchanged',
  'not_found',
  'not_a_file',
  'too_large',
  'unsupported_encoding',
]);

export const FsFetchDeliveredV1Schema = variant('delivered', {
  outcome: FetchOutcomeV1Schema,
  bytes_sent: count,
  read_token: nullableReadToken,
});

export function fsFetchVersions(): OperationVersion[] {
  return [
    {
      input: z.strictObject({
        path: z.string(),
        encoding: FetchEncodingV1Schema,
        /** A path on the gateway, never another address. */
        upload_url: z.string(),
        upload_token: z.string(),
        /** The gateway instance that waits for the upload. */
        instance_id: z.string(),
        known_read_token: nullableReadToken,
      }),
      result: z.discriminatedUnion('variant', [FsFetchDeliveredV1Schema]),
    },
  ];
}
