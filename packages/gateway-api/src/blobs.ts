import { apiPath } from './api-path';
import { BlobRefWireSchema, readBlob } from './blob-ref';
import type { HttpPort } from './http-port';
import type { z } from './z';

export const BlobMetaSchema = BlobRefWireSchema.transform(readBlob);
export type BlobMeta = z.infer<typeof BlobMetaSchema>;

async function meta(http: HttpPort, blobId: string): Promise<BlobMeta> {
  return BlobMetaSchema.parse(await http.json('GET', apiPath`/api/blobs/${blobId}/meta`));
}

export const blobs = Object.freeze({ meta });
