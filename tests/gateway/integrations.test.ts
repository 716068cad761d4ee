/*
 * Connects the gateway to outside services and to MCP servers that the tests start themselves.
 * Signing in takes three steps: the client asks for an address, a browser chooses an account
 * there, and the page leads back with a link whose parameters tell the outcome. The catalogue and
 * the connection test then show whether it worked. Other tests add servers with headers instead,
 * and check that secrets stay out of answers, errors and the stored state.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startGateway } from '@vorn/gateway/start-gateway';
import { openGateway, send } from '@vorn/gateway/test-client';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { integrations } from '@vorn/gateway-api/integrations';
import { references } from '@vorn/gateway-api/references';
import { expect, onTestFinished, test } from 'vitest';
import { chooseInBrowser } from './browser';
import { openMcpServer } from './mcp-server';
import { signIn } from './sign-in';

const entryOf = async (http: HttpPort, slug: string) =>
  (await integrations.catalog(http)).find((entry) => entry.slug === slug);
/**
 * Turns the parameters of the link into a plain object, so that a test can compare several at
 * once.
 */
const returned = (link: string) => Object.fromEntries(new URL(link).searchParams);

test('a service is connected once its page leads back, and can be let go and connected again', async () => {
  const { http } = await signIn(await openGateway());
  const connect = async (account: string) => {
    const { authorizeUrl } = await integrations.oauthStartCatalog(http, 'github');
    // Starting to sign in must not count as being connected. As the helper is used again after the
    // disconnect, this also checks that letting go worked.
    expect(await entryOf(http, 'github')).toMatchObject({ connected: false });
    return chooseInBrowser(authorizeUrl, account);
  };
  // An empty account stands for turning back on the page. The link still returns to the app, with
  // a status that says so.
  expect(returned(await connect(''))).toMatchObject({ status: 'cancelled', connector: 'github' });
  expect(await entryOf(http, 'github')).toMatchObject({ connected: false });

  const link = await connect('robin@example.com');
  expect(link).toMatch(/^vorn:\/\/oauth\/complete\?/);
  expect(returned(link)).toMatchObject({ status: 'ok', connector: 'github' });
  const entry = await entryOf(http, 'github');
  expect(entry).toMatchObject({ connected: true, instances: [] });
  // The live test must find the same tools that the catalogue promises.
  expect(await integrations.test(http, 'mcp', 'github')).toMatchObject({
    connected: true,
    toolNames: entry?.toolNames,
  });

  await integrations.disconnect(http, 'mcp', 'github');
  // After the disconnect a test is rejected, which differs from a connected service that is broken
  // and answers with connected false.
  await expect(integrations.test(http, 'mcp', 'github')).rejects.toMatchObject({ code: 'INTEGRATION_NOT_FOUND' });
  await connect('robin@example.com');
  expect(await entryOf(http, 'github')).toMatchObject({ connected: true });
});

test('several accounts of a service stand side by side', async () => {
  const { http } = await signIn(await openGateway());
  // The third sign-in repeats the first account, which must renew it and not add another: two
  // instances are expected.
  for (const account of ['robin@example.com', 'robin@home.example.com', 'robin@example.com']) {
    await chooseInBrowser((await integrations.oauthStartCatalog(http, 'google')).authorizeUrl, account);
  }
  const instances = (await entryOf(http, 'google'))?.instances ?? [];
  expect(instances.map(({ label }) => label)).toEqual(['robin@example.com', 'robin@home.example.com']);

  const [work, home] = instances.map(({ slug }) => slug);
  // Letting go of one account is done by the slug of its instance, and the other must go on
  // working.
  await integrations.disconnect(http, 'builtin', work ?? '');
  expect(await integrations.test(http, 'builtin', home ?? '')).toMatchObject({ connected: true });
  expect((await entryOf(http, 'google'))?.instances).toHaveLength(1);
});

test('a service that wants its user back is tested as broken until they have signed in again', async () => {
  // With the samples Linear is connected from the start, so no sign-in is needed before it can
  // expire.
  const url = await openGateway({ samples: true });
  const { http } = await signIn(url);
  expect(await integrations.test(http, 'mcp', 'linear')).toMatchObject({ connected: true });
  await send(`${url}/_occasions`, 'POST', { expireSignIn: 'linear' });
  const broken = await integrations.test(http, 'mcp', 'linear');
  // The test itself succeeds and reports the trouble in its answer, with the name of the service
  // in the message.
  expect(broken).toMatchObject({ connected: false, error: expect.stringContaining('Linear') });
  // Reconnecting gives an address to sign in at, just as a first connection does.
  await chooseInBrowser((await integrations.reconnect(http, 'mcp', 'linear')).authorizeUrl, 'robin@example.com');
  expect(await integrations.test(http, 'mcp', 'linear')).toMatchObject({ connected: true });
});

test('a server of the user’s own is reached with its secret header, which nobody reads again', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-secrets-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const data = join(folder, 'state');
  // Started directly, because the test has to close this gateway itself and open another on the
  // same data. Port 0 lets the system choose a free one.
  const gateway = await startGateway({ port: 0, data });
  const { http } = await signIn(gateway.url);
  const { url, seen } = await openMcpServer(['water_plants', 'read_soil']);
  // The result is renamed because test is already the function from Vitest.
  const { server, test: result } = await integrations.createMcp(http, {
    name: 'garden',
    url,
    description: 'Garden',
    headers: { Authorization: 'Bearer green-thumb', 'X-Bed': '3' },
    secret_headers: ['authorization'],
  });
  expect(result).toMatchObject({ connected: true, toolNames: ['water_plants', 'read_soil'] });
  // The server received the real value, while the answer to the client below has just a reference
  // in its place. The header that isn't secret is returned as it is.
  expect(seen.at(-1)).toMatchObject({ authorization: 'Bearer green-thumb', 'x-bed': '3' });
  expect(server.headers).toEqual({ Authorization: { ref: expect.any(String) }, 'X-Bed': '3' });
  // The state on the disk must not contain the secret in plain text.
  expect(readFileSync(data, 'utf8')).not.toContain('green-thumb');
  const entry = await entryOf(http, 'garden');
  expect(entry).toMatchObject({ source: 'custom', serverId: server.id, displayName: 'Garden', toolCount: 2 });

  // Closed before the next one opens, so that two gateways never work on the same data.
  await gateway.close();
  const later = await signIn(await openGateway({ data }));
  expect(await integrations.test(later.http, 'mcp', 'garden')).toMatchObject({ connected: true });
  // The secret has outlived the restart, although neither the client nor the state file showed it.
  expect(seen.at(-1)).toMatchObject({ authorization: 'Bearer green-thumb' });
  await integrations.disconnect(later.http, 'mcp', 'garden');
  expect(await entryOf(later.http, 'garden')).toBeUndefined();
});

test('servers are added by signing in, and may share their name with others', async () => {
  const { http } = await signIn(await openGateway());
  const servers = await Promise.all([openMcpServer(['read']), openMcpServer(['write'])]);
  // Both sign-ins are begun before either is finished, with a name that the catalogue already
  // uses.
  const pages = await Promise.all(
    servers.map(({ url }) => integrations.oauthStartCustom(http, { name: 'github', url })),
  );
  // Nothing is added until its user has signed in.
  expect((await integrations.catalog(http)).some(({ source }) => source === 'custom')).toBe(false);

  for (const [index, { authorizeUrl }] of pages.entries()) {
    const { status, connector = '', server_id } = returned(await chooseInBrowser(authorizeUrl, 'robin@example.com'));
    // The name github is taken, so the first server to finish becomes github-2 at index 0, and the
    // second github-3 at index 1.
    expect({ status, connector }).toEqual({ status: 'ok', connector: `github-${index + 2}` });
    expect(await entryOf(http, connector)).toMatchObject({ source: 'custom', serverId: server_id, authMode: 'oauth' });
  }
  // The tool tells the two apart: read belongs to the first server, so the numbers were not mixed
  // up.
  expect(await integrations.test(http, 'mcp', 'github-2')).toMatchObject({ connected: true, toolNames: ['read'] });
});

test('a server that is away is added all the same, with the reason', async () => {
  const { http } = await signIn(await openGateway());
  const add = (url: string) => integrations.createMcp(http, { name: 'away', url });
  // Creating succeeds although the connection fails, and the reason is given beside the new
  // server.
  expect((await add('http://127.0.0.1:9/mcp')).test).toMatchObject({
    connected: false,
    error: 'This server can’t be reached.',
  });
  // An address that isn't HTTP is refused outright and not merely reported as unreachable.
  await expect(add('file:///etc/passwd')).rejects.toMatchObject({ status: 400 });
});

test('a server that refuses a key says so without the key, and not at any length', async () => {
  const { http } = await signIn(await openGateway());
  const { url } = await openMcpServer(
    [],
    ({ authorization = '' }) => `Wrong key: ${authorization.slice(7)} ${'w'.repeat(1_000_000)}`,
  );
  const headers = { Authorization: 'Bearer green-thumb' };
  const { test: result } = await integrations.createMcp(http, {
    name: 'shed',
    url,
    headers,
    secret_headers: ['Authorization'],
  });
  // The key is replaced, and at most 1,000 of the letters remain before the ellipsis.
  expect(result.error).toMatch(/^Wrong key: \[REDACTED\] w{1,1000}…$/);
});

test('what the agent refers to outside is known once its service is connected', async () => {
  const { http } = await signIn(await openGateway());
  const tokens = ['github_pr:example/trail-map#42', 'linear:MAP-17', 'linear:MAP-99'];
  // With no service connected the tokens are left out of the answer, and the request doesn't fail.
  expect(await references.resolve(http, { tokens })).toEqual([]);
  for (const slug of ['github', 'linear']) {
    await chooseInBrowser((await integrations.oauthStartCatalog(http, slug)).authorizeUrl, 'robin@example.com');
  }
  // Three tokens go in and two come out: the one for MAP-99 can't be resolved and is dropped, so
  // callers must match results by token and not by position.
  expect(await references.resolve(http, { tokens })).toMatchObject([
    { token: tokens[0], kind: 'github_pr', id: 'example/trail-map#42', data: { number: 42 }, facets: {} },
    { token: tokens[1], kind: 'linear', id: 'MAP-17', data: { statusType: 'started' }, facets: {} },
  ]);
  // The bare id works without its prefix. Comments are an extra that has to be asked for, as the
  // facets above were empty.
  const [issue] = await references.resolve(http, { tokens: ['MAP-17'], force: true, include: ['comments'] });
  expect(issue?.facets).toEqual({
    comments: { data: { comments: [expect.anything()] }, fetchedAt: expect.any(String) },
  });
});
