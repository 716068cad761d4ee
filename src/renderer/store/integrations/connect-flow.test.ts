import { testThread } from '@vorn/client-core/threads/test-threads';
import type { McpOAuthComplete } from '@vorn/shared/bridge';
import { expect, onTestFinished, test, vi } from 'vitest';
import { useStore } from '../app-store';
import { openTestWindow } from '../test-window';
import { openConnectFlow } from './connect-flow';

/** A window in which two threads wait for the service "chat", a third for "mail", and an archived one for "chat". */
function openWaitingWindow({ isConnected, isAway = () => false }: { isConnected: boolean; isAway?(): boolean }) {
  let follow = (_link: McpOAuthComplete): unknown => undefined;
  vi.stubGlobal('desktopBridge', {
    onMcpOAuthComplete(listener: typeof follow) {
      follow = listener;
      return () => {};
    },
  });
  const instances = [{ slug: 'chat-ada', label: null }];
  const entry = { slug: 'chat', display_name: 'Chat', description: '', category: '', storage: 'mcp', instances };
  const threads = [1, 2, 3, 4].map((number) => ({ ...testThread(number, 0), archived: number === 4 }));
  const { domain, calls } = openTestWindow({
    threads,
    answer({ path }) {
      if (path.endsWith('/test')) return { connected: true, tool_count: 5 };
      if (isAway()) throw new Error('away');
      if (path.endsWith('/catalog')) return { integrations: [{ ...entry, connected: isConnected }] };
      return { authorize_url: 'https://chat.example/' };
    },
  });
  const ids = threads.map(({ id }) => id);
  ids.forEach((id, at) => {
    const service = at === 2 ? 'mail' : 'chat';
    const content = { tool_use_id: 'tool', kind: 'catalog', slug: service, display_name: service, url: null } as const;
    domain().surfaceConnectIntegrationPrompt(id, { prompt_id: id, content: { ...content, auth_mode: 'oauth' } });
  });
  return {
    domain,
    ids,
    async openLink(connector: string, status: string) {
      await follow({ connector, status, serverId: '', message: '' });
      const answers = calls.filter(({ path }) => path.endsWith('/prompts'));
      return answers.map(({ path, body }) => [ids.findIndex((id) => path.includes(id)), body]);
    },
  };
}

const connected = expect.objectContaining({ response: { status: 'connected' } });

test('a link tells of a connection only while a sign-in runs, and once the catalog has it', async () => {
  const { domain, ids, openLink } = openWaitingWindow({ isConnected: true });
  expect(await openLink('chat', 'ok')).toEqual([]);
  domain().markConnectIntegrationConnecting(String(ids[0]));
  expect(await openLink('chat', 'cancelled')).toEqual([]);
  expect(await openLink('mail', 'ok')).toEqual([]);
  expect(await openLink('chat', 'ok')).toEqual([
    [0, connected],
    [1, connected],
  ]);

  const early = openWaitingWindow({ isConnected: false });
  await early.domain().connectCatalog('chat');
  expect(await early.openLink('chat', 'ok')).toEqual([]);
});

test('a link tells of a connection that was begun for an account, or at another window', async () => {
  const { domain, ids, openLink } = openWaitingWindow({ isConnected: true });
  await domain().fetchCatalog();
  await domain().reconnectIntegration({ slug: 'chat-ada', storage: 'mcp' });
  await domain().fetchCatalog(); // as when the user looks at the window meanwhile
  const otherWindow = new BroadcastChannel('vorn:connected');
  const heard = new Promise((resolve) => otherWindow.addEventListener('message', ({ data }) => resolve(data)));
  expect(await openLink('chat', 'ok')).toHaveLength(2);
  expect(await heard).toBe('chat');

  otherWindow.postMessage('mail');
  otherWindow.postMessage('chat');
  const [id = ''] = ids;
  const content = { tool_use_id: 'tool', kind: 'catalog', slug: 'chat', display_name: 'Chat', url: null } as const;
  domain().surfaceConnectIntegrationPrompt(id, { prompt_id: 'next', content: { ...content, auth_mode: 'oauth' } });
  await vi.waitUntil(() => !domain().pendingPromptsByThread.has(id));
  otherWindow.close();
});

test('the end of a sign-in shows in a window that has not begun it, and one that was refused is under way no more', async () => {
  const { domain, openLink } = openWaitingWindow({ isConnected: true });
  await openLink('chat', 'ok');
  await vi.waitFor(() => expect(domain().catalogTest.get('chat')).toMatchObject({ toolCount: 5 }));
  expect(domain().catalog).toMatchObject([{ slug: 'chat', connected: true }]);

  const refused = openWaitingWindow({ isConnected: false });
  await refused.domain().connectCatalog('chat');
  await refused.openLink('chat', 'cancelled');
  expect(refused.domain().connectingSlugs.size).toBe(0);
  expect(refused.domain().catalogTest.size).toBe(0);
});

test('a sign-in that ends while the gateway is away shows, and is told of, once the gateway is back', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  let isAway = false;
  const { domain, openLink } = openWaitingWindow({ isConnected: true, isAway: () => isAway });
  await domain().connectCatalog('chat');
  isAway = true;
  const answers = openLink('chat', 'ok');
  await vi.advanceTimersByTimeAsync(20_000);
  expect([...domain().connectingSlugs]).toEqual(['chat']);
  isAway = false;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await answers).toHaveLength(2);
  expect(domain().connectingSlugs.size).toBe(0);
  expect(domain().catalogTest.get('chat')).toMatchObject({ connected: true });
});

test('when the browser does not open, the sign-in ends', async () => {
  vi.stubGlobal('desktopBridge', { openExternal: () => Promise.reject(new Error('no browser')) });
  const { domain, app } = openTestWindow({
    store: useStore,
    answer: () => ({ authorize_url: 'https://chat.example/' }),
  });
  await openConnectFlow(await domain().connectCatalog('chat'), 'chat');
  expect(domain().connectingSlugs.size).toBe(0);
  expect(app().toasts).toMatchObject([{ title: 'Failed to open the browser' }]);
});
