import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { idOf, testThread, timeOf } from '@vorn/client-core/threads/test-threads';
import { jobs } from '@vorn/gateway-api/jobs';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { connectorCall } from '../../connectors/sample-calls';
import { sampleOpeners, sampleSources } from '../../markdown/sample-sources';
import { useStore } from '../../store/app-store';
import { FileLinkContext } from '../../store/file-link';
import { MarkdownSourcesContext } from '../../store/markdown-context';
import { openTestWindow } from '../../store/test-window';
import { failed, running, sampleCall } from '../../tools/sample-tool-scope';
import { ToolScope } from '../../tools/tool-scope';
import { ToolRow } from './tool-row';
import '../../styles/app.css';

const THREAD = idOf(1);

const event = (type: string, text: string) => ({
  ...{ event_id: idOf(50), seq: 1, schema_version: 1, timestamp: timeOf(0), parent_event_id: null, type },
  ...{ durable: true, provenance: { actor: 'agent' }, payload: { text } },
});

async function show(calls: readonly ToolCallInfo[], { openers = sampleOpeners, sources = sampleSources } = {}) {
  const window = openTestWindow({
    store: useStore,
    threads: [testThread(2, 0, { title: 'Refunds' }), testThread(3, 0, { title: 'Seats' })],
    answer: ({ path }) => ({
      events: [event('user.message', `Task: About ${path.includes(idOf(2)) ? 'money' : 'chairs'}`)],
    }),
  });
  const row = (toolCalls: readonly ToolCallInfo[]) => (
    <MarkdownSourcesContext value={sources}>
      <FileLinkContext value={openers}>
        <ToolScope threadId={THREAD}>
          <ToolRow toolCalls={toolCalls} collapsed={false} skipEntrance={false} />
        </ToolScope>
      </FileLinkContext>
      <p className="mt-40">elsewhere</p>
    </MarkdownSourcesContext>
  );
  const { rerender, unmount } = await render(row(calls));
  onTestFinished(unmount); // before the session ends
  return { ...window, change: (toolCalls: readonly ToolCallInfo[]) => rerender(row(toolCalls)) };
}

const end = (call: ToolCallInfo, rest: Partial<ToolCallInfo> = {}): ToolCallInfo => ({
  ...call,
  ...{ status: 'completed', outcome: 'success', ...rest },
});
const fold = (name: string | RegExp) => page.getByRole('button', { name, expanded: true });
const rows = () => [...document.querySelectorAll('.h-tool-row')].map((row) => row.textContent);
const pass = async (ms: number) => {
  await vi.advanceTimersByTimeAsync(ms);
  await new Promise(requestAnimationFrame);
};

beforeEach(async () => {
  await page.viewport(900, 700);
  await userEvent.hover(document.body, { position: { x: 1, y: 690 } });
});
afterEach(() => void vi.useRealTimers());

test('a call gets a row once it lasts, and keeps it for long enough to be read', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const read = sampleCall('read_file', { path: 'a.ts' });
  const [slow, quick] = [sampleCall('grep', { pattern: 'x' }, running), sampleCall('glob', { pattern: 'y' }, running)];
  const { change } = await show([read, slow]);
  await pass(149);
  expect(rows()).toEqual([]);
  await pass(1);
  await expect.element(page.getByText('Searching')).toBeVisible();
  await pass(50);
  await change([read, end(slow), quick]);
  await pass(100);
  await change([read, end(slow), end(quick)]);
  await pass(149);
  expect(rows()).toEqual(['Searchedxon']);
  await pass(1);
  await expect.element(page.getByRole('button', { name: 'Read file, Searched ×2' })).toBeVisible();
  expect(rows()).toEqual([]);
});

test('a command that fails opens its fold, whatever the user did before', async () => {
  const [first, second] = [
    sampleCall('bash', { command: 'one' }, running),
    sampleCall('bash', { command: 'two' }, running),
  ];
  const { change } = await show([sampleCall('read_file'), first, second]);
  await expect.element(page.getByRole('button', { name: 'Read file', expanded: false })).toBeVisible();
  await change([sampleCall('read_file'), end(first, failed), second]);
  await expect.element(page.getByText('Command failed')).toBeVisible();
  await fold(/^Read file/).click();
  await expect.element(page.getByText('Command failed')).not.toBeInTheDocument();
  await change([sampleCall('read_file'), end(first, failed), end(second, { ...failed, outcome: 'cancelled' })]);
  await expect
    .element(page.getByRole('button', { name: 'Read file, Ran command, Running command cancelled', expanded: false }))
    .toBeVisible();
});

test.each([
  ['opens if that fails', ['running', 'failed'], true],
  ['stays closed if that had failed before', ['failed'], false],
])('a fold tells how a command in the background stands, and %s', async (_, news, expanded) => {
  const metadata = { type: 'spawn_job', jobId: idOf(9), handle: '1' } as never;
  const command = sampleCall('bash', { command: 'npm start' }, { resultMetadata: metadata });
  const { domain } = await show([sampleCall('read_file'), command]);
  for (const [index, status] of news.entries()) {
    const times = { created_at: timeOf(0), updated_at: timeOf(index) };
    domain().upsertJob(
      jobs.VJobSchema.parse({
        ...{ id: idOf(9), handle: '1', tool_use_id: command.toolUseId, status, ...times },
        inner: { tool_name: 'bash', args: {}, is_error: false },
      }),
    );
    const name = `Read file, ${status === 'running' ? 'Running' : 'Ran'} command`;
    await expect.element(page.getByRole('button', { name, expanded: expanded && status === 'failed' })).toBeVisible();
  }
  if (!expanded) await page.getByRole('button', { name: 'Read file, Ran command' }).click();
  await expect.element(fold('Read file, Ran command')).toBeVisible();
  await expect.element(page.getByText('Command failed')).toBeVisible();
});

test('an open fold, its rows and a selection stay while calls of all kinds come in', async () => {
  const edit = sampleCall('edit_file', { path: 'a.ts', old_string: 'a', new_string: 'b' });
  let calls = [edit, sampleCall('read_file', { path: 'first.ts' }), sampleCall('read_file', { path: 'second.ts' })];
  const { change } = await show(calls);
  await page.getByRole('button', { name: 'Read file ×2' }).click();
  const kept = [
    page.getByText('first.ts'),
    page.getByText('second.ts'),
    page.getByText('a.ts', { exact: true }),
    fold('Read file ×2'),
  ];
  const elements = kept.map((one) => one.element());
  getSelection()?.selectAllChildren(elements[0] as Element);

  const names = [
    'mcp_linear_list_issues',
    'search_tools',
    'schedule',
    'grep',
    'sleep',
    'bash',
    'web_search',
    'memory',
    'edit_file',
    'spawn_job',
  ];
  for (const name of [...names, ...names]) {
    const args = name === 'memory' ? { path: 'memory://x' } : { capability_name: 'linear', command: 'ls' };
    const call = sampleCall(name === 'memory' ? 'read_file' : name, args, running);
    await change([...calls, call]);
    calls = [...calls, end(call)];
    await change(calls);
  }
  expect(elements.map((element) => element.isConnected)).toEqual([true, true, true, true]);
  expect(elements[3]).toHaveAttribute('aria-expanded', 'true');
  expect(elements[3]?.textContent).toMatch(/^Read file ×2, Linear, Searched Linear tools, Set timer, /);
  expect(getSelection()?.toString()).toBe('first.ts');
});

test("a service's tool that reports an error has not done what it was called for", async () => {
  const tool = 'mcp_linear_save_issue';
  await show([connectorCall({ tool, result: 'MCP tool reported error: no such team' }), connectorCall({ tool })]);
  await page.getByRole('button', { name: 'Linear ×2' }).click();
  expect(rows()).toEqual(['Calling failedsave_issue', 'Calledsave_issue']);
});

test('a card that the user has closed stays so when one of its calls turns out to have none', async () => {
  const tool = 'mcp_github_list_pull_requests';
  const [first, second] = [connectorCall({ tool, status: 'running' }), connectorCall({ tool, status: 'running' })];
  const { change } = await show([first, second]);
  await fold('Loading pull requests (2 queries)').click();
  await change([end(first), second]);
  await expect.element(page.getByRole('button', { name: 'GitHub' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Loading pull requests', expanded: false })).toBeVisible();
});

test('in an open fold of several kinds, a row stays the same when its call ends', async () => {
  const [github, read] = [sampleCall('mcp_github_get_issue'), sampleCall('read_file', { path: 'memory://plan.md' })];
  const [issue, note] = [
    sampleCall('mcp_linear_get_issue', {}, running),
    sampleCall('edit_file', { path: 'memory://new.md' }, running),
  ];
  const search = sampleCall('search_tools', { capability_name: 'linear' });
  const { change } = await show([search, github, issue, note, read]);
  await page.getByRole('button', { name: 'Searched Linear tools, GitHub' }).click();
  const elements = [page.getByText('Calling'), page.getByText('new.md')].map((one) => one.element());
  await change([search, github, end(issue), end(note), read]);
  await expect.element(fold('Searched Linear tools, GitHub, Linear')).toBeVisible();
  expect(elements.map((element) => element.isConnected)).toEqual([true, true]);
});

test('below the open fold of a service stand the calls that still run', async () => {
  await show([sampleCall('mcp_github_list'), sampleCall('mcp_github_get', {}, running), sampleCall('mcp_github_add')]);
  await page.getByRole('button', { name: 'GitHub ×2' }).click();
  await expect.poll(rows).toEqual(['Calledlist', 'Calledadd', 'Callingget']);
});

test('a fold of hundreds has its height at once, and its rows soon', async () => {
  await show(Array.from({ length: 400 }, (_, index) => sampleCall('read_file', { path: `${index}.ts` })));
  await page.getByRole('button', { name: 'Read file ×400' }).click();
  const rows = page.getByText('0.ts', { exact: true }).element().closest('.flex-col')?.parentElement as HTMLElement;
  const { offsetHeight } = rows;
  await expect.element(page.getByText('399.ts')).toBeInTheDocument();
  expect(rows.offsetHeight).toBe(offsetHeight);
  expect(offsetHeight).toBeGreaterThanOrEqual(400 * 24);
});

test('after one thread has told its beginning, its neighbours do so at once, each read once', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const lookUp = (number: number) =>
    sampleCall(
      'list_files',
      { path: 'threads://projects/web/t' },
      { resultMetadata: { type: 'thread_vfs', threadId: idOf(number), projectId: null } },
    );
  const { calls } = await show([lookUp(2), lookUp(3)]);
  await page.getByRole('button', { name: 'Browsed threads ×2' }).click();
  await pass(500);
  const pills = page.getByRole('link', { name: 'Open this chat' });
  const card = page.getByRole('tooltip');
  await pills.first().hover();
  await pass(399);
  expect(card.query()).toBeNull();
  await pass(1);
  await expect.element(card).toHaveTextContent('About money');
  await pills.last().hover();
  await expect.element(card).toHaveTextContent('About chairs');
  await pills.first().hover();
  await expect.element(card).toHaveTextContent('About money');
  expect(calls.filter(({ path }) => path.includes('/events'))).toHaveLength(2);
  await page.getByText('elsewhere').hover();
  await pass(200);
  await pills.first().hover();
  await pass(399);
  expect(card.query()).toBeNull();
});

const device = { type: 'single', device_id: 'd1' } as const;

test.each([
  {
    call: sampleCall('read_file', { path: 'src/a.ts' }, { target: device }),
    name: 'Open src/a.ts',
    opens: ['file', 'd1', 'src/a.ts', 'file'],
  },
  {
    call: sampleCall('grep', { pattern: 'x', path: 'src' }, { target: device }),
    name: 'Open src',
    opens: ['file', 'd1', 'src', 'directory'],
  },
  {
    call: sampleCall(
      'copy_file',
      { source: 'a', destination: 'b' },
      { target: { type: 'transfer', source_device_id: 'd1', destination_device_id: 'd2' } },
    ),
    name: 'Open b',
    opens: ['file', 'd2', 'b', 'file'],
  },
  { call: sampleCall('read_file', { path: 'memory://plan.md' }), name: 'Open plan.md', opens: ['note', 'plan.md'] },
  { call: sampleCall('read_blob', { blob_id: 'b1' }), name: 'Open b1', opens: ['blob', 'b1', null, null] },
  {
    call: sampleCall('link', {}, { result: 'See ⟦linear:SKY-1⟧.' }),
    name: 'Open linear:SKY-1',
    opens: ['reference', 'linear', 'SKY-1', 'SKY-1'],
  },
  {
    call: sampleCall('link', {}, { result: '⟦url:https://sea.example⟧' }),
    name: 'Open url:https://sea.example',
    opens: ['browser', 'https://sea.example'],
  },
  {
    call: sampleCall(
      'spawn_agent',
      { title: 'Scout' },
      { resultMetadata: { type: 'spawn_agent', childThreadId: 'c1', agentName: 'scout' } },
    ),
    name: 'Show Scout',
    opens: ['panel', THREAD, { kind: 'subagent', childId: 'c1' }, 'Scout'],
  },
  {
    call: sampleCall('bash', { command: 'npm test\nnpm start' }, { toolUseId: 'bash-1' }),
    name: 'Show output of npm test npm start',
    opens: ['panel', THREAD, { kind: 'toolTerminal', threadId: THREAD, toolUseId: 'bash-1' }, 'npm test'],
  },
  {
    call: sampleCall(
      'schedule_job',
      { command: 'date' },
      { resultMetadata: { type: 'schedule_job', automationId: 'a1' } },
    ),
    name: 'Open automation date',
    opens: ['panel', THREAD, { kind: 'automation', automationId: 'a1' }, 'date'],
  },
])('"$name" works by click and by key', async ({ call, name, opens }) => {
  const opened = vi.fn();
  const as =
    (kind: string) =>
    (...what: unknown[]) =>
      opened(kind, ...what);
  vi.stubGlobal('desktopBridge', { openExternal: async (url: string) => as('browser')(url) });
  const openers = {
    ...sampleOpeners,
    ...{
      openFileOnDevice: as('file'),
      openMemoryNote: as('note'),
      openBlob: as('blob'),
      openReference: as('reference'),
    },
  };
  const { setApp } = await show([call], { openers });
  setApp({ revealSidePanelTab: as('panel') as never });
  const header = page.getByRole('button', { expanded: false });
  if (header.query()) await header.click();
  const button = page.getByRole('button', { name, exact: true });
  await button.click();
  expect(opened.mock.lastCall).toEqual(opens);
  (button.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect(opened.mock.calls).toEqual([opens, opens]);
});

test('what failed or was cancelled is not told as read or found', async () => {
  const url = (name: string) => ({ url: `https://${name}.example` });
  const cancelled = { result: null, outcome: 'cancelled' } as const;
  const { change } = await show([sampleCall('web_search', { query: 'x' }, cancelled)]);
  await expect.element(page.getByText('Searching the web cancelled')).toBeVisible();
  await change([sampleCall('web_fetch', url('sea')), sampleCall('web_fetch', url('lake'), cancelled)]);
  await page.getByRole('button', { name: 'Read 2 web pages' }).click();
  await expect.element(page.getByText('Reading cancelled')).toBeVisible();
});

test('nobody hears of a page before the agent has read it', async () => {
  const getFavicon = vi.fn(async () => null);
  const fetch = sampleCall('web_fetch', { url: 'https://my-secret.example/' }, running);
  const { change } = await show([fetch], { sources: { ...sampleSources, getFavicon } });
  await expect.element(page.getByText('Reading 1 web page')).toBeVisible();
  const refused = { url: 'https://my-key.example/', title: '', snippet: '', image: null, error: 'Not allowed' };
  await change([
    end(fetch, { outcome: 'cancelled' }),
    sampleCall('web_fetch', { url: 'https://sea.example/' }),
    sampleCall('web_fetch', {}, { resultMetadata: { type: 'web_fetch', pages: [{ ...refused, cite_id: undefined }] } }),
  ]);
  await page.getByRole('button', { name: 'Read 3 web pages' }).click();
  await expect.element(page.getByText('https://my-secret.example/')).toBeVisible();
  await page.getByRole('link', { name: 'my-key' }).hover();
  await expect.element(page.getByText('Not allowed')).toBeVisible();
  expect(getFavicon).not.toHaveBeenCalled();
});

test('pages show once their icons are there, and one that could not be read says so', async () => {
  let bringIcons = (_: null) => {};
  const icons = new Promise<null>((resolve) => {
    bringIcons = resolve;
  });
  const openExternal = vi.fn(async () => {});
  vi.stubGlobal('desktopBridge', { openExternal });
  const pageAt = (url: string, error: string | null) => ({
    cite_id: undefined,
    title: '',
    url,
    snippet: '',
    image: null,
    error,
  });
  const pages = [pageAt('https://law.example/a', null), pageAt('https://forum.example/b', 'Gone')];
  const fetched = sampleCall('web_fetch', {}, { resultMetadata: { type: 'web_fetch', pages } });
  await show([fetched], { sources: { ...sampleSources, getFavicon: () => icons } });
  await expect.element(page.getByText('Reading 2 web pages')).toBeVisible();
  expect(page.getByRole('link').query()).toBeNull();
  bringIcons(null);
  await page.getByRole('button', { name: 'Read 2 web pages' }).click();
  await expect.element(page.getByText('Read failed')).toBeVisible();
  (page.getByRole('link', { name: 'forum' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect(openExternal).toHaveBeenCalledExactlyOnceWith('https://forum.example/b');
});
