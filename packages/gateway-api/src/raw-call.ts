import { restErrorFromText } from './http-error';
import { buildRestRequest, fetchAndLog, type RestConfig } from './rest-request';

interface RawCall {
  method: string;
  path: string;
  body?: { data: BodyInit; contentType: string };
  signal?: AbortSignal;
}

/**
 * A call whose body or reply is no JSON: files, recordings, streams. It is sent once, starts no refresh of the credential
 * and does not wait for threads being created. A reply that reports a failure rejects with an `HttpError`.
 */
export async function callRaw(config: RestConfig, { method, path, body, signal }: RawCall): Promise<Response> {
  const { url, headers } = await buildRestRequest(config, { path });
  if (body) headers['Content-Type'] = body.contentType;
  const response = await fetchAndLog(config, url, { method, headers, body: body?.data, signal, cache: 'no-store' });
  if (response.ok) return response;
  throw restErrorFromText(response.status, await response.text(), (name) => response.headers.get(name));
}
