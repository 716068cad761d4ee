/*
 * Follows uploaded files from the client through the gateway to its disk, including uploads that
 * break. Simple cases use fetch in place of the browser's upload. Cases about lost connections
 * need a real browser, so client code is bundled, put into a page and called from there. Tests
 * that look for leftovers start a gateway with a data folder and list what it has stored.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openGateway, send } from '@vorn/gateway/test-client';
import { createBlobTransport } from '@vorn/gateway-api/blob-transport';
import { blobs } from '@vorn/gateway-api/blobs';
import { parseJson } from '@vorn/gateway-api/http-error';
import type { RestConfig } from '@vorn/gateway-api/rest-client';
import { threads } from '@vorn/gateway-api/threads';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { chromium } from 'playwright';
import { build } from 'vite';
import { expect, onTestFinished, test } from 'vitest';
import { findBrowser } from '../../platform/shell/src/find-browser.mjs';
import { signIn } from './sign-in';

/** Makes a transport whose uploads report no progress, since there is no page. */
const transport = (config: RestConfig) =>
  createBlobTransport(config, {
    // The response body can be read once, so it is taken as text and parsed here, and the headers
    // stay available through a function.
    async upload({ url, headers, body, signal }) {
      const response = await fetch(url, { method: 'POST', headers, body, signal });
      return {
        status: response.status,
        body: parseJson(await response.text()),
        header: (name) => response.headers.get(name),
      };
    },
  });

test('an image is uploaded, sent, seen in the thread and found among the attachments', async () => {
  const url = await openGateway();
  const { http, config, client } = await signIn(url);
  // Contains 0 and 255, which would be damaged if the bytes were treated as text somewhere.
  const bytes = new Uint8Array([137, 80, 78, 71, 0, 255]);
  const { uploadBlob, downloadBlob } = transport(config);
  const blob = await uploadBlob({ body: bytes, mimeType: 'image/png', filename: 'Ridge ½.png' });
  expect(blob).toEqual({ blob_id: blob.blob_id, name: 'Ridge ½.png', mime_type: 'image/png', byte_size: 6 });
  expect(await blobs.meta(http, blob.blob_id)).toMatchObject({ name: 'Ridge ½.png', byteSize: 6 });
  expect(await downloadBlob(blob.blob_id)).toEqual({ bytes, mimeType: 'image/png' });

  const id = await client.startThread('Hello');
  const feed = client.connect(`/ws/tasks/${id}`);
  // Waits for the connection, so that the message sent below is seen on this feed.
  await feed.until(({ type }) => type === 'connected');
  // One list holds both sorts, and the event must split them: the uploaded picture goes to images,
  // the paste to attachments.
  const files = [
    { kind: 'blob', name: blob.name, blob_id: blob.blob_id },
    { kind: 'paste', name: 'paste-1', text: 'a long text' },
  ] as const;
  await threads.sendMessage(http, id, { prompt: 'Look at this', files });
  expect((await feed.until(({ type }) => type === 'user.message')).payload).toMatchObject({
    images: [{ ...blob, url: expect.any(String) }],
    attachments: [{ name: 'paste-1', text: 'a long text' }],
  });
  const [workspace] = (await workspaces.listAll(http)).items;
  expect(await workspaces.blobs(http, workspace?.id ?? '')).toMatchObject([{ blobId: blob.blob_id }]);

  // Another user of the same gateway. The answer is "not found", so it does not reveal that the
  // file exists.
  const stranger = await signIn(url, 1);
  await expect(transport(stranger.config).downloadBlob(blob.blob_id)).rejects.toMatchObject({ status: 404 });
  const other = await stranger.client.startThread('Hello');
  // Knowing the id of a blob must not be enough to attach it to a message in one's own thread.
  await expect(threads.sendMessage(stranger.http, other, { prompt: 'Mine now', files })).rejects.toMatchObject({
    code: 'BLOB_NOT_FOUND',
  });
});

/** Starts a gateway that keeps its files on the disk, and returns what lists their names. */
async function openGatewayOnDisk() {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-upload-'));
  // Registered right after the folder is made, so it is removed even when the gateway fails to
  // start.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const url = await openGateway({ data: join(folder, 'state') });
  // The files lie in a folder beside the state, named after it. It is read anew at each call, so
  // the function can be polled.
  const listFiles = () =>
    readdirSync(join(folder, 'state.files'), { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map(({ name }) => name);
  return { url, listFiles };
}

test('nothing is left of an upload that ends half way', async () => {
  const { url, listFiles } = await openGatewayOnDisk();
  const { client } = await signIn(url);
  const headers = { authorization: `Bearer ${client.token}` };
  // Destroying the request below raises an error event, and without a listener Node would throw
  // it.
  const upload = request(`${url}/api/blobs`, { method: 'POST', headers }).on('error', () => {});
  // The request is written to but never ended, so the gateway keeps waiting for more.
  upload.write(Buffer.alloc(100_000));
  // The file must be there first. Otherwise the empty list at the end would prove nothing.
  await expect.poll(listFiles).toHaveLength(1);
  upload.destroy();
  await expect.poll(listFiles).toEqual([]);
});

/** Opens a page that can upload files to a gateway. */
async function openUploadPage(url: string) {
  // Starting the browser and bundling don't depend on each other, so they run side by side. If
  // findBrowser finds none, Playwright uses its own.
  const [browser, script] = await Promise.all([
    chromium.launch({ executablePath: findBrowser() ?? undefined }),
    bundle('upload-page.ts'),
  ]);
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  // The script needs a page of the gateway, so that its requests come from the same origin.
  await page.goto(`${url}/billing`);
  await page.addScriptTag({ content: script });
  return { browser, page };
}

test('an upload that is cut in the middle starts again, and leaves one file behind', async () => {
  const { url, listFiles } = await openGatewayOnDisk();
  const { client } = await signIn(url);
  // One mebibyte, 1,048,576 bytes, so the connection is cut after 524,288 of them.
  const size = 1024 * 1024;
  // After the first cut, the browser itself repeats the request, since it had used the connection before.
  const cut = { match: '^POST /api/blobs', times: 2, delayMs: 200, afterBytes: size / 2, closeCode: 1006 };
  await send(`${url}/_faults`, 'POST', cut);

  const { page } = await openUploadPage(url);
  const { blob, steps } = await page.evaluate((options) => uploadFile(options), { url, token: client.token, size });

  expect(blob).toMatchObject({ name: 'Höhenweg im Winter.png', byte_size: size });
  // The broken attempts leave no files, and the one that remains is named after the id of the
  // blob.
  expect(listFiles()).toEqual([blob.blob_id]);
  expect(steps.at(-1)).toBe(size);
  // The last 0 marks the start of the final attempt. With steps of 0, 300, 0 and the full size,
  // the value before it is 300, which shows that an earlier attempt had got somewhere. Without a
  // restart there is no such value and the check fails.
  expect(steps[steps.lastIndexOf(0) - 1]).toBeGreaterThan(0);
});

test('an upload starts again when the browser loses all connections, as after sleep', async () => {
  const url = await openGateway();
  const { client } = await signIn(url);
  // Holds back the answer for a minute, so the upload is still open when the connections are lost.
  await send(`${url}/_faults`, 'POST', { match: '^POST /api/blobs', answerDelayMs: 60_000 });

  const { browser, page } = await openUploadPage(url);
  // Set up before the upload starts, since a request sent earlier would be missed.
  const sent = page.waitForRequest(/blobs/);
  const upload = page.evaluate((options) => uploadFile(options), { url, token: client.token, size: 10 });
  await sent;
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  // Ends the browser process that carries the network connections, while the page lives on. If no
  // such process is found, NaN makes process.kill throw, whereas 0 would signal the test's own
  // process group.
  process.kill(processInfo.find(({ type }) => type.includes('NetworkService'))?.id ?? Number.NaN, 'SIGKILL');
  expect((await upload).blob).toMatchObject({ byte_size: 10 });
});

/** Bundles client code into a script for pages. */
async function bundle(entry: string): Promise<string> {
  // Nothing is written to the disk. The result is a single script that runs at once, as a script
  // tag needs.
  const results = await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      minify: false,
      lib: { entry: join(import.meta.dirname, entry), formats: ['iife'], name: 'page' },
    },
  });
  // Vite returns one result or a list of them, and flattening handles both. A watcher has no
  // output, which the next line rules out.
  const [result] = [results].flat();
  if (!result || !('output' in result)) throw new Error('Nothing was built.');
  return result.output[0].code;
}
