/*
 * Fetches the metadata of one stored file and renames its snake_case members to camelCase. `meta`
 * parses the reply with `BlobMetaSchema`, which checks the members first and then runs `readBlob`,
 * so a malformed reply rejects and never reaches the caller half-filled.
 */
import { apiPath } from './api-path';
import type { HttpPort } from './http-port';
import { uuid } from './wire';
import { z } from './z';

/** A stored file. */
export const BlobRefSchema = z.object({
  blob_id: uuid,
  name: z.string(),
  mime_type: z.string(),
  byte_size: z.int().min(0),
});
export type BlobRef = z.infer<typeof BlobRefSchema>;

export const BlobRefWireSchema = BlobRefSchema.extend({ url: z.string() });

export const readBlob = (wire: z.infer<typeof BlobRefWireSchema>) => ({
  blobId: wire.blob_id,
  name: wire.name,
  mimeType: wire.mime_type,
  byteSize: wire.byte_size,
  url: wire.url,
});

export const BlobMetaSchema = BlobRefWireSchema.transform(readBlob);
export type BlobMeta = z.infer<typeof BlobMetaSchema>;

async function meta(http: HttpPort, blobId: string): Promise<BlobMeta> {
  return BlobMetaSchema.parse(await http.json('GET', apiPath`/api/blobs/${blobId}/meta`));
}

export const blobs = Object.freeze({ meta });
