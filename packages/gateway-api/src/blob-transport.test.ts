/*
 * Runs the blob transport with a mocked upload port and, for downloads, a mocked `fetch`.
 * `transport()` builds it from the current `config`, which is made anew before each test, so a
 * test may change the settings freely. Each attempt also leaves a record in `log`, where the tests
 * read its address, status and number.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { abortError } from './abort';
import { type BlobUploadPort, createBlobTransport } from './blob-transport';
import type { AttemptResponse } from './http-error';
import type { HttpCallRecord, RestConfig } from './rest-client';
import { createSkippingClock } from './skipping-clock';

const REF = {
  blob_id: '3f1c2b4a-0000-4000-8000-000000000001',
  name: 'a.png',
  mime_type: 'image/png',
  byte_size: 4,
};
/**
 * Answers "trace-1" for whichever header is asked, so the trace id is found without naming its
 * header.
 */
const reply = (status: number, body: unknown): AttemptResponse => ({ status, body, header: () => 'trace-1' });

const upload = vi.fn<BlobUploadPort>();
let log: HttpCallRecord[];
let config: RestConfig;
const transport = () => createBlobTransport(config, { upload });
const file = { body: new Uint8Array(4), mimeType: 'image/png' };

beforeEach(() => {
  upload.mockReset().mockResolvedValue(reply(200, { ...REF, url: '/x' }));
  log = [];
  config = {
    baseURL: () => 'https://one.example',
    authToken: () => 'token',
    clientVersion: '1.2.3',
    extraHeaders: {},
    onCall: (record) => log.push(record),
    // Says at once that the network is back, so a retry isn't held up.
    waitForOnline: async () => true,
    clock: createSkippingClock(),
  };
});

test('an upload that is cut off begins again, and its progress with it', async () => {
  const progress: number[] = [];
  upload.mockImplementationOnce(async ({ onProgress }) => {
    onProgress?.(0, 4);
    onProgress?.(2, 4);
    // Changes the address between two attempts. The log below shows the second one still going to
    // the first address, since an upload reads it once, before its first attempt.
    config.baseURL = () => 'https://two.example';
    throw new Error('Network error');
  });
  upload.mockImplementationOnce(async ({ onProgress }) => {
    onProgress?.(0, 4);
    onProgress?.(4, 4);
    return reply(201, REF);
  });
  const onProgress = (loaded: number) => progress.push(loaded);
  await expect(transport().uploadBlob({ ...file, onProgress })).resolves.toEqual(REF);
  // The second attempt reports 0 again after 2, so a progress display has to accept a falling
  // number.
  expect(progress).toEqual([0, 2, 0, 4]);
  expect(log).toMatchObject([
    { method: 'POST', url: 'https://one.example/api/blobs', status: null, attempt: 1 },
    { method: 'POST', url: 'https://one.example/api/blobs', status: 201, attempt: 2, traceId: 'trace-1' },
  ]);
});

// The second name holds one half of a surrogate pair, which `encodeURIComponent` would throw on.
// It is replaced by U+FFFD first, hence "%EF%BF%BD". An empty name sends no header at all.
test.each([
  { filename: 'Entwurf für Zoë (2).png', header: 'Entwurf%20f%C3%BCr%20Zo%C3%AB%20(2).png' },
  { filename: 'half a character \ud83d.png', header: 'half%20a%20character%20%EF%BF%BD.png' },
  { filename: '', header: undefined },
])('the name "$filename" travels as $header', async ({ filename, header }) => {
  await transport().uploadBlob({ ...file, filename });
  expect(upload.mock.lastCall?.[0].headers).toEqual({
    'X-Vorn-Client-Version': '1.2.3',
    Authorization: 'Bearer token',
    'Content-Type': 'image/png',
    ...(header && { 'X-Filename': header }),
  });
});

// Only the busy gateway is asked again, up to three sends. A success status with an unreadable
// body is not retried: the file may have been stored already, and the error still carries the
// trace id.
test.each([
  { name: 'a busy gateway', response: reply(503, null), sends: 3, error: { status: 503 } },
  {
    name: 'a refusal',
    response: reply(413, { detail: { code: 'FILE_TOO_LARGE', message: 'Too large', retryable: false } }),
    sends: 1,
    error: { code: 'FILE_TOO_LARGE' },
  },
  {
    name: 'a reply that names no file',
    response: reply(200, { name: 'a.png' }),
    sends: 1,
    error: { code: 'INVALID_RESPONSE', traceId: 'trace-1', message: expect.stringMatching(/^Invalid BlobRef .*; /) },
  },
])('$name fails the upload after $sends attempts', async ({ response, sends, error }) => {
  upload.mockResolvedValue(response);
  await expect(transport().uploadBlob(file)).rejects.toMatchObject(error);
  expect(upload).toHaveBeenCalledTimes(sends);
});

test('an abort ends the upload, also before it has begun', async () => {
  const abort = new AbortController();
  // Fires the signal while the upload is under way, as a user who cancels midway would.
  upload.mockImplementation(async ({ signal }) => {
    abort.abort();
    throw signal?.aborted ? abortError() : new Error('not aborted');
  });
  const { signal } = abort;
  await expect(transport().uploadBlob({ ...file, signal })).rejects.toMatchObject({ name: 'AbortError' });
  await expect(transport().uploadBlob({ ...file, signal })).rejects.toMatchObject({ name: 'AbortError' });
  // The second call starts with a signal that has already fired, so it must reject without
  // reaching the port.
  expect(upload).toHaveBeenCalledOnce();
});

test('a download gives the bytes and their type, and leaves none in the browser', async () => {
  // A `Response` made from bytes has no content type, so the general binary type is expected
  // below.
  const send = vi.fn<typeof fetch>(async () => new Response(new Uint8Array([1, 2])));
  config.fetchImpl = send;
  await expect(transport().downloadBlob(REF.blob_id)).resolves.toEqual({
    bytes: new Uint8Array([1, 2]),
    mimeType: 'application/octet-stream',
  });
  expect(send.mock.lastCall?.[1]).toMatchObject({ cache: 'no-store' });
  config.fetchImpl = async () => new Response('', { status: 404 });
  await expect(transport().downloadBlob(REF.blob_id)).rejects.toMatchObject({ status: 404 });
  // Both downloads are logged, the refused one with its status.
  expect(log.map(({ status }) => status)).toEqual([200, 404]);
});
