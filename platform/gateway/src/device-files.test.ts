/*
 * Follows a file from a device to the client that asked for it. The client's GET stays open while
 * the device receives an `operation.run` with an upload address and a token, and the body that is
 * then POSTed there comes out as the body of the GET's answer. The helper stops each exchange at
 * the point where the device has been asked but nothing is uploaded, and the tests go on from
 * there.
 */
import { request } from 'node:http';
import { expect, onTestFinished, test } from 'vitest';
import { openGateway, TestClient } from './test-client';

/** Opens a gateway where a client asks for a file, and the device is told where to upload it. */
async function askForFile() {
  const url = await openGateway();
  const client = await TestClient.signIn(url);
  const toolbox = await client.connectToolbox(['fs.fetch:1']);
  const leaving = new AbortController();
  onTestFinished(() => leaving.abort());
  // Kept as a promise, because the answer depends on what a test does after this helper returns.
  // Awaiting it here would hang.
  const answer = fetch(`${url}/api/devices/${client.deviceId}/fs/raw?path=a.txt`, {
    headers: { authorization: `Bearer ${client.token}` },
    signal: leaving.signal,
  });
  const { request_id, input } = await toolbox.until(({ type }) => type === 'operation.run');
  const leg = {
    url: url + input.upload_url,
    headers: {
      authorization: `Bearer ${input.upload_token}`,
      'x-vorn-instance': input.instance_id,
      'x-vorn-outcome': 'ok',
    },
  };
  // `duplex: 'half'` is what fetch demands before it takes a stream as a request body.
  const upload = (body: BodyInit, headers: Record<string, string> = {}) =>
    fetch(leg.url, { method: 'POST', headers: { ...leg.headers, ...headers }, body, ...{ duplex: 'half' } });
  return { answer, ...leg, upload, toolbox, request_id, leave: () => leaving.abort() };
}

test('the bytes of a file go on as they come, to the one who asked and no other', async () => {
  const { answer, upload } = await askForFile();
  // Neither refused attempt may use up the upload: the right one below still has to succeed.
  expect((await upload('forged', { authorization: 'Bearer guessed' })).status).toBe(404);
  expect((await upload('lost', { 'x-vorn-instance': 'another' })).status).toBe(404);

  const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>();
  const writer = writable.getWriter();
  const uploaded = upload(readable);
  const write = (text: string) => writer.write(new TextEncoder().encode(text));
  // The second part is written after the first has been read, so a gateway that collected the
  // whole file first would hang here.
  await write('first');
  const reader = (await answer).body?.pipeThrough(new TextDecoderStream()).getReader();
  expect(await reader?.read()).toEqual({ done: false, value: 'first' });
  // The credentials are right this time, but an upload is already running.
  expect((await upload('again')).status).toBe(404);
  await write('second');
  expect(await reader?.read()).toEqual({ done: false, value: 'second' });
  await writer.close();
  expect(await reader?.read()).toEqual({ done: true, value: undefined });
  expect((await uploaded).status).toBe(204);
});

test('when nobody waits for a file any more, the device is told and can not send it', async () => {
  const { answer, upload, toolbox, request_id, leave } = await askForFile();
  leave();
  await expect(answer).rejects.toThrow('aborted');
  await toolbox.until((frame) => frame.type === 'operation.cancel' && frame.request_id === request_id);
  expect((await upload('late')).status).toBe(404);
});

test('a file that is too large is refused on both sides before it is sent', async () => {
  const { answer, url, headers } = await askForFile();
  const size = 101 * 1024 * 1024;
  const uploaded = new Promise((resolve, reject) => {
    // Unlike fetch, `request` lets the test announce a length without having a body of that size.
    const call = request(url, { method: 'POST', headers: { ...headers, 'content-length': size } }, (response) => {
      // The announced bytes never follow, so the call has to be cut off.
      call.destroy();
      resolve(response.statusCode);
    });
    // Without a body, Node would hold the headers back until the request is written to or ended.
    call.on('error', reject).flushHeaders();
  });
  expect(await (await answer).json()).toMatchObject({ detail: { code: 'FILE_TOO_LARGE' } });
  expect(await uploaded).toBe(413);
});

test('a device that ends without sending the file has failed', async () => {
  const { answer, toolbox, request_id } = await askForFile();
  // The result claims delivery, but no upload came before it, and that decides the outcome.
  toolbox.send({ type: 'operation.done', request_id, result: { variant: 'delivered' } });
  expect(await (await answer).json()).toMatchObject({ detail: { code: 'OPERATION_FAILED' } });
});
