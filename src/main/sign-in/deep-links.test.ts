import { beforeEach, expect, test, vi } from 'vitest';
import { FakeShell } from '../fake-shell';
import { createDeepLinkHandler } from './deep-links';

/** Opens the link in an application with this many windows. */
async function open(link: string, windowCount: number) {
  const shell = new FakeShell();
  const openWindow = () => shell.createWindow({ path: '/' });
  for (let count = 0; count < windowCount; count++) await openWindow();
  const callbacks: string[] = [];
  const handleDeepLink = createDeepLinkHandler({
    handleSignInCallback: (url) => callbacks.push(url),
    windows: () => shell.windows(),
    summonWindow: async () => shell.windows()[0] ?? openWindow(),
  });
  handleDeepLink(link);
  await new Promise(setImmediate);
  return { callbacks, windows: shell.opened.map(({ focused, sent }) => ({ focused, sent })) };
}

const idle = { focused: false, sent: [] };
const oauthReturn = (payload: object) => ({
  focused: true,
  sent: [['onMcpOAuthComplete', { status: 'unknown', serverId: '', connector: '', message: '', ...payload }]],
});

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});

test.each([
  ['vorn-dev://callback?code=c', 0],
  ['vorn-dev://callback?error=access_denied', 2],
])('%s goes to the sign-in with %i windows, and the first comes forward', async (link, windowCount) => {
  const windows = [{ focused: true, sent: [] }, idle].slice(0, windowCount);
  expect(await open(link, windowCount)).toEqual({ callbacks: [link], windows });
});

test.each([
  ['vorn-dev://oauth/complete', 2, [oauthReturn({}), oauthReturn({})]],
  [
    'vorn-dev://oauth/complete?status=ok&server_id=s%201&connector=linear&message=Done',
    1,
    [oauthReturn({ status: 'ok', serverId: 's 1', connector: 'linear', message: 'Done' })],
  ],
  ['vorn-dev://billing/complete', 0, [{ focused: false, sent: [['onBillingReturn']] }]],
  ['vorn-dev://billing/complete', 2, [{ focused: false, sent: [['onBillingReturn']] }, idle]],
  ['vorn-dev://oauth/complete/', 1, [idle]],
  ['vorn-dev://billing/done', 1, [idle]],
  ['vorn-dev://elsewhere/callback?code=c', 1, [idle]],
  ['vorn-dev://[', 1, [idle]],
  ['https://callback?code=c', 1, [idle]],
])('%s with %i windows', async (link, windowCount, windows) => {
  expect(await open(link, windowCount)).toEqual({ callbacks: [], windows });
});

test('the sign-in code reaches no log', async () => {
  const log = vi.spyOn(console, 'info');
  await open('vorn-dev://callback?code=secret', 0);
  expect(log).toHaveBeenLastCalledWith('[deep-link] vorn-dev://callback');
});
