/*
 * Stores uploaded files in two places: the bytes in `files`, and a small record for each user in
 * `store`, both under the same id. Uploads write the bytes first and the record last, and
 * downloads go through the record to the bytes.
 */
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { Reply } from '../server/http';

/** An uploaded file, in the form that messages refer to it. */
export interface BlobRef {
  blob_id: string;
  name: string;
  mime_type: string;
  byte_size: number;
  url: string;
}

export class Blobs {
  constructor(private readonly gateway: Gateway) {}

  /**
   * Looks only among the user's own records, so the id of somebody else's file gives a 404 as
   * well.
   */
  get(userId: string, id: string): BlobRef {
    return this.gateway.store.read<BlobRef>(`blobs/${userId}`).get(id) ?? isMissing();
  }

  async add(userId: string, name: string, mime_type: string, bytes: AsyncIterable<Uint8Array>): Promise<BlobRef> {
    const { store, files, newId, closing } = this.gateway;
    const blob_id = newId();
    // The size is what was actually written, not what the client declared. If the upload breaks
    // off with an error here, no record is made.
    const byte_size = await files.write(blob_id, bytes);
    // The gateway may have begun to close during the wait above. Throwing here keeps the record
    // from being written after that.
    closing.throwIfAborted();
    const blob = { blob_id, name, mime_type, byte_size, url: `/api/blobs/${blob_id}` };
    store.write(`blobs/${userId}`, blob_id, blob);
    return blob;
  }

  async read({ blob_id }: BlobRef): Promise<AsyncIterable<Uint8Array>> {
    // A record whose bytes are gone gives the same 404 as an unknown id.
    return (await this.gateway.files.read(blob_id)) ?? isMissing();
  }
}

function isMissing(): never {
  throw new GatewayError(404, 'BLOB_NOT_FOUND', 'This file does not exist any more.');
}

export function serveBlobs({ http }: Gateway, blobs: Blobs) {
  http.onUpload('POST /api/blobs', ({ headers, bytes }, { userId }) =>
    blobs.add(
      userId,
      readName(headers['x-filename']) || 'attachment',
      headers['content-type'] ?? 'application/octet-stream',
      bytes,
    ),
  );

  http.on('GET /api/blobs/{id}/meta', ({ params }, { userId }) => blobs.get(userId, params.id));

  http.on('GET /api/blobs/{id}', async ({ params }, { userId }) => {
    // Finding the record first checks the owner, as `read` itself takes no user.
    const blob = blobs.get(userId, params.id);
    const headers = { 'content-type': blob.mime_type, 'content-length': String(blob.byte_size) };
    return new Reply(200, headers, await blobs.read(blob));
  });
}

/** Headers can only hold ASCII, so the name arrives percent-encoded. */
function readName(header: string | string[] = ''): string {
  // “a%20b.txt” becomes “a b.txt”, while a broken sequence such as “%E4” makes
  // `decodeURIComponent` throw, which becomes a 400. A missing header gives an empty name, which
  // the upload route replaces with “attachment”.
  try {
    return decodeURIComponent(String(header));
  } catch {
    throw new GatewayError(400, 'INVALID_REQUEST', 'The name of the file is not encoded soundly.');
  }
}
