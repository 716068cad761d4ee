import type { FileHandle } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { contentTypeOf, sniff } from '../content-type';
import { openFile } from '../files';
import { type Field, nullable, record, text } from '../input';
import { defineOperation, OperationError } from '../operation';
import { resolvePath } from '../paths';
import { readToken, settledStat } from '../read-token';

type Outcome = 'ok' | 'unchanged' | 'not_found' | 'not_a_file' | 'too_large' | 'unsupported_encoding';

interface Result {
  variant: 'delivered';
  outcome: Outcome;
  bytes_sent: number;
  read_token: string | null;
}

interface Delivery {
  outcome: Outcome;
  token?: string;
  content?: { file: FileHandle; size: number; type: string };
}

/** Only checks the kind of the encoding, since its other members depend on that. */
const encoding: Field<string> = (value, name) => text((value as { kind?: unknown } | null | undefined)?.kind, name);

const fields = record({
  path: text,
  encoding,
  upload_url: text,
  upload_token: text,
  instance_id: text,
  known_read_token: nullable(text),
});

/** Uploads a file of any size to the gateway, in a separate request. */
export const fsFetch1 = defineOperation({
  name: 'fs.fetch',
  version: 1,
  input: fields,
  async run(input, { workdir, signal, gatewayUrl }): Promise<Result> {
    // Only the gateway that asked may get the file and the token.
    if (gatewayUrl === null || !input.upload_url.startsWith('/')) {
      throw new OperationError('invalid_input', '"upload_url" must be a path on the gateway');
    }
    const deliver = async ({ outcome, token, content }: Delivery): Promise<Result> => {
      const response = await fetch(gatewayUrl + input.upload_url, {
        method: 'POST',
        headers: {
          authorization: `Bearer ${input.upload_token}`,
          'x-vorn-instance': input.instance_id,
          'x-vorn-outcome': outcome,
          ...(token && { 'x-vorn-read-token': token }),
          ...(content && { 'content-type': content.type, 'content-length': String(content.size) }),
        },
        body: content?.size ? readWhole(content.file, content.size) : null,
        ...{ duplex: 'half' }, // required for streams, but missing in the types
        redirect: 'error',
        signal,
      });
      await response.arrayBuffer();
      const read_token = token ?? null;
      if (response.status === 413) return { variant: 'delivered', outcome: 'too_large', bytes_sent: 0, read_token };
      if (!response.ok) throw new Error(`The gateway answered the upload with status ${response.status}`);
      return { variant: 'delivered', outcome, bytes_sent: content?.size ?? 0, read_token };
    };

    const path = resolvePath(workdir, input.path);
    const file = await openFile(path);
    if (typeof file === 'string') return deliver({ outcome: file });
    try {
      const stats = await settledStat(() => file.stat({ bigint: true }));
      const token = readToken(stats);
      if (token === input.known_read_token) return await deliver({ outcome: 'unchanged', token });
      if (input.encoding !== 'identity') return await deliver({ outcome: 'unsupported_encoding', token });
      const type = (await sniff(file)).mime_guess ?? contentTypeOf(path);
      return await deliver({ outcome: 'ok', token, content: { file, size: Number(stats.size), type } });
    } finally {
      await file.close();
    }
  },
});

/** Reads as many bytes as were announced, even if the file grows meanwhile. */
function readWhole(file: FileHandle, size: number) {
  return Readable.toWeb(file.createReadStream({ start: 0, end: size - 1, autoClose: false })) as RequestInit['body'];
}
