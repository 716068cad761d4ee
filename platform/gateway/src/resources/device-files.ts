import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { Reply, type Upload } from '../server/http';
import type { Devices } from './devices';

/** The application holds whole files in memory, and reads no larger ones. */
const MAX_BYTES = 100 * 1024 * 1024;
const UPLOAD_PATH = '/api/transfers/upload';

type Refusal = [status: number, code: string, message: string];

const TOO_LARGE: Refusal = [413, 'FILE_TOO_LARGE', 'This file is too large to fetch.'];

/** The responses for files that a device refuses to send. */
const refusals = new Map<string, Refusal>([
  ['not_found', [404, 'FILE_NOT_FOUND', 'This file does not exist.']],
  ['not_a_file', [400, 'NOT_A_FILE', 'This is no file.']],
  ['too_large', TOO_LARGE],
]);

/**
 * Serves the files of devices. They are too large for answers on the socket, so the device uploads them, and the bytes
 * are passed on as they arrive. Each upload is identified by a token that works once, and only while a client waits for
 * it.
 */
export function serveDeviceFiles({ http, newId }: Gateway, devices: Devices) {
  const instance_id = newId();
  const awaited = new Map<string, (upload: Upload) => Promise<void>>();

  http.onOpenUpload(`POST ${UPLOAD_PATH}`, (upload) => {
    const token = upload.headers.authorization?.replace(/^Bearer /i, '') ?? '';
    const take = awaited.get(token);
    if (!take || upload.headers['x-vorn-instance'] !== instance_id) {
      throw new GatewayError(404, 'TRANSFER_NOT_FOUND', 'Nobody waits for this file.');
    }
    awaited.delete(token);
    return take(upload);
  });

  http.on('GET /api/devices/{id}/fs/raw?path', async ({ params, query, headers, signal }, { userId }) => {
    const path = query.get('path');
    if (!path) throw new GatewayError(400, 'INVALID_REQUEST', 'The parameter "path" is missing.');
    const upload_token = randomBytes(32).toString('base64url');
    const input = {
      path,
      encoding: { kind: 'identity' },
      upload_url: UPLOAD_PATH,
      upload_token,
      instance_id,
      known_read_token: headers['if-none-match']?.replace(/^(?:W\/)?"(.*)"$/, '$1') ?? null,
    };
    const request = { operation: 'fs.fetch', version: 1, input };
    try {
      return await new Promise<Reply>((resolve, reject) => {
        awaited.set(upload_token, async (upload) => {
          const refusal = refusalOf(upload);
          if (refusal) reject(refusal);
          else resolve(replyWith(upload));
          if (!signal.aborted) await once(signal, 'abort'); // until the client has everything, or has left
          if (refusal?.status === TOO_LARGE[0]) throw refusal;
        });
        devices
          .run({ userId, deviceId: params.id }, request, { signal })
          .then(() => reject(new GatewayError(502, 'OPERATION_FAILED', 'The device sent no file.')), reject);
      });
    } finally {
      awaited.delete(upload_token);
    }
  });
}

function refusalOf({ headers }: Upload): GatewayError | null {
  const outcome = String(headers['x-vorn-outcome']);
  if (outcome === 'unchanged') return null;
  if (outcome === 'ok') return Number(headers['content-length']) > MAX_BYTES ? new GatewayError(...TOO_LARGE) : null;
  return new GatewayError(...(refusals.get(outcome) ?? [502, 'OPERATION_FAILED', `The device answered "${outcome}".`]));
}

function replyWith({ headers, bytes }: Upload): Reply {
  const { 'content-type': type = 'application/octet-stream', 'content-length': size } = headers;
  const readToken = headers['x-vorn-read-token'];
  const tag: Record<string, string> = readToken ? { etag: `"${readToken}"` } : {};
  if (headers['x-vorn-outcome'] === 'unchanged') return new Reply(304, tag, '');
  return new Reply(200, { ...tag, ...(size && { 'content-length': size }), 'content-type': type }, bytes);
}
