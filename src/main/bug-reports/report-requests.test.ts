import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { setLocalGatewayPort } from '@vorn/gateway-api/environments';
import { strFromU8, unzipSync } from 'fflate';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { Bridge } from '../bridge';
import { FakeShell, type FakeWindow } from '../fake-shell';
import { attempt } from './bundle';
import { toolboxBuffer } from './log-capture';
import { registerBugReportIpc } from './report-requests';

const token = 'secret-token-1';
const signingKey = '-----BEGIN PRIVATE KEY----- of updates';
const home = homedir();
const folder = mkdtempSync(join(tmpdir(), 'reports-'));
const shell = new FakeShell();
let page: FakeWindow;
let chosen: string | null;

const received: { headers: IncomingHttpHeaders; body: Buffer<ArrayBuffer> }[] = [];
let reply: [status: number, body: string];
const gateway = createServer(async (request, response) => {
  received.push({ headers: request.headers, body: Buffer.from(await buffer(request)) });
  response.writeHead(reply[0], { 'x-trace-id': 'trace 1' }).end(reply[1]);
});
let baseURL: string;

beforeAll(async () => {
  vi.stubEnv('VORN_UPDATES_PRIVATE_KEY', signingKey).stubEnv('VORN_PASSWORD_STORE', 'basic');
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await new Promise<void>((listening) => gateway.listen(0, '127.0.0.1', listening));
  const { port } = gateway.address() as AddressInfo;
  setLocalGatewayPort(port);
  baseURL = `http://127.0.0.1:${port}`;
  await shell.createWindow({ path: '/' });
  page = shell.opened[0] as FakeWindow;
  registerBugReportIpc({
    bridge: new Bridge(shell),
    shell: { fetch, processes: async () => [], version: () => Promise.reject(new Error('none')) },
    desktop: { chooseSavePath: async () => chosen },
    openedSecrets: async () => ({ readAuthToken: () => token, readDeviceId: () => 'device 1' }),
    toolbox: { supervisor: { knownVersion: () => null, pid: () => null }, probeToolboxVersion: async () => '1.2.3' },
    updater: { getUpdaterState: () => ({ status: 'disabled' }) as never },
  });
  toolboxBuffer.push(`works in ${home}/project with ${token}`);
});
beforeEach(() => {
  chosen = join(folder, 'report.zip');
});
afterAll(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

const payload = {
  note: `Broke in ${home}`,
  snapshot: { note: 'of the page', places: [`${home}/a`, token] },
  rendererLog: JSON.stringify({ authorization: `Bearer ${token}` }),
  httpLog: `GET /api?path=${encodeURIComponent(home)}`,
  recentErrors: [{ url: `${home}?token=${token}` }],
  includeScreenshot: true,
};

test('a saved report holds the logs and the picture, and nowhere a secret or the home folder', async () => {
  expect(await shell.call(page, 'saveBugReport', payload)).toEqual({ saved: true, path: chosen });
  const entries = Object.entries(unzipSync(readFileSync(chosen as string)));
  expect(entries.map(([name]) => name.replace(/\d.*Z/, 'TIME'))).toEqual([
    ...['metadata.json', 'main.log', 'toolbox.log', 'renderer.log', 'http.log', 'vorn-screenshot-TIME.png'],
  ]);
  const texts = entries.map(([, bytes]) => strFromU8(bytes));
  for (const secret of [token, signingKey, home, encodeURIComponent(home)])
    expect(texts.join('\n')).not.toContain(secret);
  expect(texts[2]).toContain('works in ~/project with [REDACTED]');
  const metadata = JSON.parse(texts[0] as string);
  expect(Object.keys(metadata).slice(0, 3)).toEqual(['note', 'places', 'generatedAt']);
  expect(metadata).toMatchObject({ note: 'Broke in ~', deviceId: 'device 1', toolboxVersion: '1.2.3' });
  expect(metadata.env).toMatchObject({ VORN_PASSWORD_STORE: 'basic' });
  expect(metadata).toMatchObject({ browserVersion: null, processMemoryMB: { toolboxRss: null } });
});

test('a report does not wait for a window that gives no picture', async () => {
  expect(await attempt('capturePage', () => new Promise(() => {}), 10)).toBeNull();
});

test('a report that cannot be saved leaves nothing behind, and what was there before', async () => {
  const taken = join(folder, 'taken');
  mkdirSync(taken);
  writeFileSync(join(taken, 'file'), '');
  chosen = taken;
  expect(await shell.call(page, 'saveBugReport', payload)).toEqual({ saved: false, error: expect.any(String) });
  expect(readdirSync(folder).filter((name) => name !== 'report.zip')).toEqual(['taken']);
  chosen = null;
  expect(await shell.call(page, 'saveBugReport', payload)).toEqual({ saved: false });
});

test.each([
  [201, '{"identifier":"BUG-1","url":"http://x"}', { ok: true, identifier: 'BUG-1', url: 'http://x' }],
  [200, '{"identifier":"BUG-1"}', { ok: false, error: 'Server returned no issue URL' }],
  [500, '<html>', { ok: false, status: 500, body: {}, traceId: 'trace 1' }],
])('the gateway answers a report with %s %s', async (status, body, result) => {
  reply = [status, body];
  expect(await shell.call(page, 'uploadBugReport', { payload, baseURL, authToken: token })).toEqual(result);
  const request = received.pop();
  expect(request?.headers.authorization).toBe(`Bearer ${token}`);
  const headers = { 'content-type': String(request?.headers['content-type']) };
  const form = await new Response(request?.body, { headers }).formData();
  expect([...form.keys()]).toEqual(['note', 'errors', 'bundle', 'screenshot']);
  expect(form.get('errors')).toBe('[{"url":"~?token=[REDACTED]"}]');
});

test.each([
  [{ authToken: '' }, 'Not authenticated'],
  [{ baseURL: 'http://127.0.0.1:1' }, 'Unknown gateway'],
])('a report for %j is not sent', async (change, error) => {
  const request = { payload, baseURL, authToken: token, ...change };
  expect(await shell.call(page, 'uploadBugReport', request)).toEqual({ ok: false, error });
  expect(received).toEqual([]);
});

test('a gateway that does not answer is told of in words for users', async () => {
  gateway.close();
  gateway.closeAllConnections();
  const result = await shell.call(page, 'uploadBugReport', { payload, baseURL, authToken: token });
  expect(result).toEqual({ ok: false, error: "The gateway can't be reached." });
});
