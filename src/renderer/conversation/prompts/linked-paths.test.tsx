import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { VDeviceSchema } from '@vorn/gateway-api/devices';
import { installDeviceOpsPlatform } from '@vorn/toolbox-protocol/device-ops-platform';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { openTestWindow } from '../../store/test-window';
import { TranscriptScope } from '../transcript-scope';
import { ToolApprovalView } from './tool-approval-view';
import '../../styles/app.css';

const [THREAD, HARBOUR, ATTIC] = [idOf(1), idOf(8), idOf(9)];
const device = (device_id: string, slug: string) =>
  VDeviceSchema.parse({ device_id, slug, is_worker: false, is_online: true, updated_at: '2026-01-01' });

/** Shows an approval. `leadsTo` answers for each device where a path leads. */
async function ask(
  name: string,
  args: Record<string, unknown>,
  leadsTo: (place: string) => string | null | Promise<string | null>,
) {
  const participants = [{ device_id: HARBOUR, roles: ['tools'], workdir: '/code' }];
  const { calls, domain, setDomain } = openTestWindow({
    store: useStore,
    threads: [testThread(1, 0, { status: 'suspended', participants })],
    answer: () => ({}),
  });
  setDomain({ devices: [device(HARBOUR, 'harbour'), device(ATTIC, 'attic')] });
  const json = async (_: string, url: string, { input }: { input: { path: string } }) => {
    const place = `${url.includes(ATTIC) ? 'attic' : 'harbour'}:${input.path}`;
    return { variant: 'not_found', real_path: await leadsTo(place) };
  };
  installDeviceOpsPlatform({ json, rest: {} } as never);
  const tools = [{ tool_use_id: 'call', name, args }];
  const prompt = { kind: 'tool_approval', threadId: THREAD, promptId: 'prompt', tools } as const;
  domain().surfaceToolApprovalPrompt(THREAD, { prompt_id: 'prompt', tools });
  const view = (isActive: boolean) => (
    <TranscriptScope threadId={THREAD}>
      <ToolApprovalView prompt={prompt} isActive={isActive} />
    </TranscriptScope>
  );
  const { rerender, unmount } = await render(view(true));
  onTestFinished(unmount);
  return {
    show: (isActive: boolean) => rerender(view(isActive)),
    isAllowed: () => calls.some(({ path }) => path.endsWith('/prompts')),
  };
}

const lines = () => page.getByText(/leads to/i).elements();

test.each<[string, Record<string, unknown>, Record<string, string>, string[]]>([
  ['read_file', { path: 'docs/a.md' }, { 'harbour:/code/docs/a.md': '/key' }, ['Leads to /key']],
  ['write_file', { path: ' a', content: '' }, { 'harbour:/code/ a': '/start' }, ['Leads to /start']],
  ['delete_file', { path: 'docs/a.md' }, { 'harbour:/code/docs/': '/all' }, ['Leads to /all/a.md']],
  ['delete_file', { path: 'docs\\a.md' }, { 'harbour:/code/docs\\': 'C:\\all' }, ['Leads to C:\\all/a.md']],
  ['bash', { command: 'ls', cwd: '/b', device: 'attic' }, { 'attic:/b': '/c' }, ['The folder leads to /c']],
  [
    'copy_file',
    { source: '/a', source_device: 'attic', destination: '~/b', destination_device: 'harbour' },
    { 'attic:/a': '/key', 'harbour:~/b': '/start' },
    ['The source leads to /key', 'The destination leads to /start'],
  ],
  ['spawn_job', { tool: 'read_file', args: { path: 'a' } }, { 'harbour:/code/a': '/key' }, ['Leads to /key']],
  ['move_away', { files: ['a', 'b'] }, { 'harbour:/code/b': '/key' }, ['Leads to /key']],
])('tells where links lead: %s %j', async (name, args, links, told) => {
  await ask(name, args, (place) => links[place] ?? null);
  await vi.waitFor(() => expect(lines().map(({ textContent }) => textContent)).toEqual(told));
});

/** After this time, a prompt takes keys. It is also longer than "Allow" waits before it is sent. */
const rest = () => new Promise((resolve) => setTimeout(resolve, 600));
const enter = () => new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });

test('nobody allows a path before they could read where it leads', async () => {
  const { promise, resolve: answer } = Promise.withResolvers<string>();
  const { isAllowed } = await ask('read_file', { path: 'a' }, () => promise);
  await rest();
  document.body.dispatchEvent(enter());
  const early = enter();
  await rest();
  answer('/key');
  await vi.waitFor(() => expect(lines()).toHaveLength(1));
  await rest();
  document.body.dispatchEvent(early);
  await rest();
  expect(isAllowed()).toBe(false);

  document.body.dispatchEvent(enter());
  await vi.waitFor(() => expect(isAllowed()).toBe(true));
});

test('who comes back to a prompt that has told all allows it with one key press, though devices are asked again', async () => {
  let pause = 0;
  const leadsTo = () => new Promise<string>((answer) => setTimeout(answer, pause, '/key'));
  const { show, isAllowed } = await ask('read_file', { path: 'a' }, leadsTo);
  await vi.waitFor(() => expect(lines()).toHaveLength(1));
  pause = 700;
  await show(false);
  await show(true);
  await rest();
  document.body.dispatchEvent(enter());
  await vi.waitFor(() => expect(isAllowed()).toBe(true));
});

test('a device that does not answer leaves requests free for others', async () => {
  const asked = vi.fn(() => new Promise<null>(() => {}));
  await ask('move_away', { files: Array.from({ length: 20 }, (_, index) => `${index}`) }, asked);
  await rest();
  expect(asked.mock.calls.length).toBeLessThan(6);
});

test.each<[string, () => Promise<null>]>([
  ['is too old to tell', async () => Promise.reject(new Error('"real_path" is not known'))],
  ['does not answer', () => new Promise(() => {})],
])('one key press allows a call whose device %s', async (_, leadsTo) => {
  const { isAllowed } = await ask('read_file', { path: 'a' }, leadsTo);
  await rest();
  document.body.dispatchEvent(enter());
  await vi.waitFor(() => expect(isAllowed()).toBe(true));
});
