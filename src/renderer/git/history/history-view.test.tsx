import type { GitPort } from '@vorn/client-core/devices/git-port';
import type { GitLogCommit } from '@vorn/toolbox-protocol/operations/git-log-page';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { steady } from '../../components/ui/test-steady';
import { useStore } from '../../store/app-store';
import { selectSidePanelForThread } from '../../store/side-panel/side-panel-slice';
import { openTestWindow } from '../../store/test-window';
import { GitHistoryBody } from './history-view';
import '../../styles/app.css';

const target = { deviceId: 'here', workdir: '/work' };

/** Number 1 is the oldest. */
const commit = (number: number): GitLogCommit => ({
  oid: (number * 0x9e3779b1).toString(16).padEnd(40, '0'),
  parents: number > 1 ? [commit(number - 1).oid] : [],
  ...{ subject: `Commit ${number}`, authorName: 'Ada', authorEmail: '', refs: [] },
  ...{ authoredAt: '2026-05-19T16:52:00+02:00', committedAt: '' },
});

/** Opens a repository with this many commits, in a panel at the right edge of the window. */
async function openHistory(count: number, logPage?: GitPort['logPage']) {
  const repository = { count };
  const git: GitPort = {
    workingTree: () => Promise.reject(),
    classifyFailure: (error) => (error as Error).message as 'offline',
    logPage:
      logPage ??
      (async (_, { limit = 50, cursor }) => {
        const newest = cursor ? Number(cursor) : repository.count;
        const oldest = Math.max(newest - limit, 0);
        const commits = Array.from({ length: newest - oldest }, (_, index) => commit(newest - index));
        const nextCursor = oldest > 0 ? String(oldest) : null;
        return { variant: 'page', root: '/work', headOid: null, tips: null, commits, nextCursor };
      }),
  };
  const { app, domain, setDomain } = openTestWindow({ store: useStore, ports: { git } });
  setDomain({ currentDeviceId: 'here' });
  await render(
    <div className="bg-popover-bg fixed top-10 right-0 h-100 w-110">
      <GitHistoryBody threadId="thread" target={target} />
    </div>,
  );
  const commitNow = async () => {
    repository.count++;
    await domain().refreshGitLog(target);
  };
  return { app, commitNow };
}

const row = (number: number) => page.getByRole('button', { name: `Commit ${number} Ada`, exact: true });
const more = page.getByRole('button', { name: 'Load More...' });
const copy = page.getByRole('button', { name: 'Copy full hash' });
const card = () => copy.query()?.closest('[id]')?.textContent;
const rest = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

beforeEach(async () => {
  await page.viewport(1200, 600);
  await userEvent.hover(document.body, { position: { x: 5, y: 5 } });
});

test('a commit opens one tab, however often it is clicked', async () => {
  const { app } = await openHistory(3);
  await row(2).click();
  await row(2).click();
  const content = { kind: 'gitCommit', deviceId: 'here', path: '/work', oid: commit(2).oid };
  expect(selectSidePanelForThread(app(), 'thread').tabs).toEqual([
    expect.objectContaining({ content, label: commit(2).oid.slice(0, 7) }),
  ]);
});

test('a card tells of the commit under the pointer, goes along with it, and can be entered', async () => {
  await openHistory(60);
  await row(60).hover();
  await rest(200);
  expect(card()).toBeUndefined();
  await vi.waitFor(() => expect(card()).toContain('Commit 60'));
  await row(59).hover();
  expect(card()).toContain('Commit 59');
  await copy.hover();
  await rest(200);
  expect(card()).toContain('Commit 59');

  await row(58).hover();
  const list = row(58).element().closest('.overflow-y-auto') as Element;
  list.scrollTop += 44;
  await vi.waitFor(() => expect(card()).toContain('Commit 56'));
  await userEvent.hover(document.body, { position: { x: 5, y: 5 } });
  await vi.waitFor(() => expect(card()).toBeUndefined());
});

test('the card of a commit with many tags fits into the window', async () => {
  const refs = Array.from({ length: 100 }, (_, index) => ({ kind: 'tag' as const, name: `v1.${index}` }));
  const commits = [{ ...commit(1), refs }];
  const log = { root: '/work', headOid: null, tips: null, commits, nextCursor: null };
  await openHistory(1, async () => ({ variant: 'page', ...log }));
  await row(1).hover();
  await expect.element(copy).toBeInViewport({ ratio: 1 });
});

test('a click right after the pointer has left the list leaves no row lit', async () => {
  await openHistory(3);
  const send = (type: string, to: Element) => to.dispatchEvent(new PointerEvent(type, { bubbles: true }));
  await expect.element(row(3)).toBeVisible();
  send('pointermove', row(3).element());
  await expect.element(row(3)).toHaveClass(/gg-row-surface:/);
  send('pointermove', document.body);
  send('pointerdown', document.body);
  await expect.element(row(3)).not.toHaveClass(/gg-row-surface:/);
});

test('text that scrolls elsewhere neither holds back the card nor closes it', async () => {
  await openHistory(5);
  const transcript = document.createElement('div');
  document.body.append(transcript);
  const writing = setInterval(() => transcript.dispatchEvent(new Event('scroll')), 30);
  await row(5).hover();
  await vi.waitFor(() => expect(card()).toContain('Commit 5'));
  await copy.hover();
  await rest(300);
  expect(card()).toContain('Commit 5');
  clearInterval(writing);
  transcript.remove();
});

test('the keyboard reaches what the card says', async () => {
  await openHistory(60);
  await row(60).click();
  await userEvent.keyboard('{Tab}');
  await vi.waitFor(() => expect(card()).toContain('Commit 59'));
  expect(document.activeElement).toBe(row(59).element());
  expect(row(59).element()).toHaveAccessibleDescription(/Ada, .* ago/);
  // Moves the focus so far that the list scrolls under the pointer, which still lies on its first row.
  for (let count = 0; count < 25; count++) await userEvent.keyboard('{Tab}');
  await rest(200);
  expect(card()).toContain('Commit 34');
});

test('what somebody looks at stays where it is while commits come in above and below', async () => {
  const { commitNow } = await openHistory(200);
  await more.click();
  const name = page.getByText('Commit 120 Ada');
  await expect.element(name).toBeInTheDocument();
  name.element().scrollIntoView({ block: 'center' });
  await expect.element(row(120)).toBeVisible();
  await steady(() => document.querySelectorAll('[data-oid]').length); // rows that come near are drawn
  const looked = row(120).element();
  const { top } = looked.getBoundingClientRect();
  const rows = new Set(document.querySelectorAll('[data-oid]'));
  for (let count = 0; count < 30; count++) await commitNow();
  await expect.element(row(230)).toBeInTheDocument();
  await rest(50);
  expect(row(120).query()).toBe(looked);
  expect(looked.getBoundingClientRect().top).toBeCloseTo(top, 0);
  expect([...rows].every((one) => one.isConnected)).toBe(true);
});

test.each([
  { answer: { variant: 'not_a_repo' }, note: 'No git repository in this working directory.' },
  { answer: { variant: 'git_unavailable' }, note: 'Git is not available on this device.' },
  { answer: new Error('unsupported'), note: "This device's Vorn version doesn't support commit history yet." },
  { answer: new Error('offline'), note: 'Device is offline — refresh to try again.' },
  { answer: new Error('transient'), note: "Couldn't load history — refresh to try again." },
  {
    answer: { variant: 'page', root: '', headOid: null, tips: [], commits: [], nextCursor: null },
    note: 'No commits yet.',
  },
])('instead of commits: $note', async ({ answer, note }) => {
  vi.spyOn(console, 'error').mockReturnValue();
  await openHistory(0, async () => {
    if (answer instanceof Error) throw answer;
    return answer as never;
  });
  await expect.element(page.getByText(note)).toBeVisible();
  await expect.element(page.getByText(note)).toHaveStyle({ fontSize: '12px' });
});
