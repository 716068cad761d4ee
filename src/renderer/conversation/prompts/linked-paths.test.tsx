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

/** Shows an approval. `realPath` tells for each device what it answers for a path; null for one that doesn't exist. */
async function ask(
  name: string,
  args: Record<string, unknown>,
  realPath: (place: string, path: string) => string | null | Promise<string>,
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
    const path = await realPath(place, input.path);
    if (path === null) return { variant: 'not_found' };
    return { variant: 'stat', path, file_type: 'file', is_symlink: false, size_bytes: 0 };
  };
  installDeviceOpsPlatform({ json, rest: {} } as never);
  const tools = [{ tool_use_id: 'call', name, args }];
  const prompt = { kind: 'tool_approval', threadId: THREAD, promptId: 'prompt', tools } as const;
  domain().surfaceToolApprovalPrompt(THREAD, { prompt_id: 'prompt', tools });
  const { unmount } = await render(
    <TranscriptScope threadId={THREAD}>
      <ToolApprovalView prompt={prompt} isActive />
    </TranscriptScope>,
  );
  onTestFinished(unmount);
  return { isAllowed: () => calls.some(({ path }) => path.endsWith('/prompts')) };
}

const lines = () => page.getByText(/leads to/i).elements();

test.each<[string, Record<string, unknown>, Record<string, string | null>, string[]]>([
  ['read_file', { path: 'docs/a.md' }, { 'harbour:/code/docs/a.md': '/key' }, ['Leads to /key']],
  ['write_file', { path: ' a', content: '' }, { 'harbour:/code/ a': '/start' }, ['Leads to /start']],
  [
    'write_file',
    { path: 'b/a', content: '' },
    { 'harbour:/code/b/a': null, 'harbour:/code/b': '/c' },
    ['Leads to /c/a'],
  ],
  ['delete_file', { path: 'docs/a.md' }, { 'harbour:/code/docs': '/all' }, ['Leads to /all/a.md']],
  ['bash', { command: 'ls', cwd: '/b', device: 'attic' }, { 'attic:/b': '/c' }, ['The folder leads to /c']],
  [
    'copy_file',
    { source: '/a', source_device: 'attic', destination: '~/b', destination_device: 'harbour' },
    { 'attic:/a': '/key', 'harbour:~/b': '/start' },
    ['The source leads to /key', 'The destination leads to /start'],
  ],
  ['spawn_job', { tool: 'read_file', args: { path: 'a' } }, { 'harbour:/code/a': '/key' }, ['Leads to /key']],
])('tells where links lead: %s %j', async (name, args, links, told) => {
  await ask(name, args, (place, path) => links[place] ?? (place in links ? null : path));
  await vi.waitFor(() => expect(lines().map(({ textContent }) => textContent)).toEqual(told));
});

test('tells of no link that all paths in a folder have, nor of one that is itself deleted', async () => {
  const links: Record<string, string> = {
    'harbour:/code': '/real',
    'harbour:/code/b/..': '/real',
    'harbour:~': '/home/ada',
    'harbour:/code/b': '/key',
  };
  const files = ['a', './b/../a', '~/a', 'b', 'b/c'];
  await ask('delete_file', { files }, (place, path) => links[place] ?? path);
  await vi.waitFor(() => expect(lines().map(({ textContent }) => textContent)).toEqual(['Leads to /key/c']));
});

test.each<[string, () => Promise<string>]>([
  ['is offline', async () => Promise.reject(new Error('offline'))],
  ['does not answer', () => new Promise(() => {})],
])('"Allow" waits for no device: one that %s', async (_, realPath) => {
  const { isAllowed } = await ask('read_file', { path: 'a' }, realPath);
  await vi.waitFor(() => {
    // the first presses come before a new prompt takes keys
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
    expect(isAllowed()).toBe(true);
  });
});
