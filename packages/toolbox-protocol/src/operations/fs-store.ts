import { z } from '@vorn/gateway-api/z';
import { count, type OperationVersion, variant } from './record-parts';

export const FsStoreWrittenV1Schema = variant('written', { path: z.string(), bytes: count });

export function fsStoreVersions(): OperationVersion[] {
  return [
    {
      input: z.strictObject({
        /** A path on the gateway, never another address. */
        download_url: z.string(),
        download_token: z.string(),
        instance_id: z.string(),
        dest_path: z.string(),
        /** The file's name when the destination is a folder. */
        name: z.string(),
      }),
      result: z.discriminatedUnion('variant', [FsStoreWrittenV1Schema]),
    },
  ];
}
