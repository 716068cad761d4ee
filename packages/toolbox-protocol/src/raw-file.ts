import { apiPath } from '@vorn/gateway-api/api-path';
import { ErrorCode, HttpError, parseErrorEnvelope, parseJson, parseRetryAfter } from '@vorn/gateway-api/http-error';
import { buildRestRequest, fetchAndLog } from '@vorn/gateway-api/rest-client';
import { classifyUploadRetry, DEVICE_READ_RETRY, withRetry } from '@vorn/gateway-api/retry';
import { LocalDispatchError } from './device-failure';
import { deviceOpsPlatform } from './device-ops-platform';

type RawFile =
  | { variant: 'bytes'; blob: Blob; mimeType: string; readToken: string | null }
  /** The file is still the one that `knownReadToken` names. */
  | { variant: 'unchanged'; readToken: string | null }
  | { variant: 'not_found' | 'not_a_file' | 'too_large' };

const REFUSALS = new Map<string | undefined, 'not_found' | 'not_a_file' | 'too_large'>([
  [ErrorCode.FileNotFound, 'not_found'],
  [ErrorCode.NotAFile, 'not_a_file'],
  [ErrorCode.FileTooLarge, 'too_large'],
]);

/** The bytes of a device's file as they are. They come through the gateway, also those of this machine. */
export async function fsFetchRaw(
  deviceId: string,
  { path: file, knownReadToken }: { path: string; knownReadToken?: string },
): Promise<RawFile> {
  // JSON can carry any file name. A URL can't carry one with half a character in it.
  if (!file.isWellFormed()) throw new LocalDispatchError('unsupported', 'the name of this file fits into no address');
  const { rest } = deviceOpsPlatform();
  const baseURL = rest.baseURL(); // read once for all attempts, since another gateway has other devices
  const path = `${apiPath`/api/devices/${deviceId}/fs/raw`}?path=${encodeURIComponent(file)}`;

  const fetchOnce = async (attempt: number): Promise<RawFile> => {
    const { url, headers } = await buildRestRequest(rest, { baseURL, path });
    if (knownReadToken) headers['If-None-Match'] = `"${knownReadToken}"`;
    const response = await fetchAndLog(rest, url, { method: 'GET', headers }, attempt);
    const readToken = etagToken(response.headers.get('etag'));
    if (response.status === 304) return { variant: 'unchanged', readToken };
    if (response.ok) {
      const mimeType = response.headers.get('content-type') ?? 'application/octet-stream';
      return { variant: 'bytes', blob: await response.blob(), mimeType, readToken };
    }
    const envelope = parseErrorEnvelope(parseJson(await response.text()));
    const refusal = REFUSALS.get(envelope?.code);
    if (refusal) return { variant: refusal };
    const retryAfterMs = parseRetryAfter(response.headers.get('retry-after'));
    throw new HttpError(response.status, envelope, response.headers.get('x-trace-id'), retryAfterMs);
  };

  return withRetry(fetchOnce, {
    ...DEVICE_READ_RETRY,
    // A download may be repeated in the same cases as an upload.
    classify: (error, attempt) => classifyUploadRetry(error, attempt, rest.random),
    waitOnline: rest.waitForOnline,
    clock: rest.clock,
  });
}

function etagToken(etag: string | null) {
  return etag?.match(/^(?:W\/)?"(.*)"$/s)?.[1] ?? etag;
}
