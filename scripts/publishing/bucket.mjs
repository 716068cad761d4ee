import { createHash } from 'node:crypto';
import { AwsClient } from 'aws4fetch';

/**
 * The storage for releases.
 *
 * @typedef {object} Bucket
 * @property {(key: string) => Promise<string | null>} read Null when there is no such object.
 * @property {(key: string, content: Buffer | string, headers?: Record<string, string>) => Promise<void>} write
 */

/**
 * Opens a bucket of any storage that speaks S3.
 *
 * @returns {Bucket}
 */
export function openBucket(env) {
  const { R2_ACCOUNT_ID: account, R2_ACCESS_KEY_ID: accessKeyId, R2_SECRET_ACCESS_KEY: secretAccessKey } = env;
  const endpoint = env.R2_ENDPOINT || `https://${account}.r2.cloudflarestorage.com`;
  const client = new AwsClient({ accessKeyId, secretAccessKey, service: 's3', region: 'auto' });

  async function send(key, request) {
    const url = `${endpoint}/${env.R2_BUCKET}/${key}`;
    const response = await client.fetch(url, request).catch((error) => {
      throw new Error(`${url} can't be reached: ${error.cause?.message ?? error.message}`);
    });
    const text = await response.text();
    if (response.ok) return text;
    const code = /<Code>(\w+)<\/Code>/.exec(text)?.[1]; // the rest may contain keys, which don't belong in a log
    if (code === 'NoSuchKey') return null;
    throw new Error(`${url} answered ${response.status}${code ? ` (${code})` : ''}`);
  }

  return {
    read: (key) => send(key, { method: 'GET' }),
    async write(key, content, headers) {
      const sha256 = createHash('sha256').update(content).digest('hex');
      await send(key, { method: 'PUT', body: content, headers: { ...headers, 'x-amz-content-sha256': sha256 } });
    },
  };
}
