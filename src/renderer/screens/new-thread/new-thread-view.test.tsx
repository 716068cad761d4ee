import { type GitTargetStatus, gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { idOf, testThread, timeOf } from '@vorn/client-core/threads/test-threads';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { UsageQuota } from '@vorn/gateway-api/usage';
import { WorkspaceSchema } from '@vorn/gateway-api/workspaces';
import axe from 'axe-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createBridgeStandIn } from '../../gallery/bridge-stand-in';
import { Toaster } from '../../notices/toaster';
import { useStore } from '../../store/app-store';
import { openTestWindow } from '../../store/test-window';
import { NewThreadView } from './new-thread-view';
import '../../styles/app.css';

const [THREAD, WORKSPACE, HERE] = [1, 9, 11].map(idOf) as [string, string, string];
const TAB = 'tab';

const job = (number: number) => ({
  id: idOf(20 + number),
  handle: `job-${number}`,
  origin_task_id: THREAD,
  status: 'running',
  inner: { tool_name: 'bash', tool_use_id: 'use', args: {}, is_error: false },
  created_at: timeOf(number),
  updated_at: timeOf(number),
});
const timer = (number: number, seconds: number) => ({
  id: idOf(30 + number),
  task_id: THREAD,
  kind: 'timer',
  status: 'armed',
  deadline: new Date(Date.now() + seconds * 1000).toISOString(),
  details: { kind: 'timer', title: 'Look again' },
  updated_at: timeOf(number),
});

const changesOn = (branch: string, ...lines: [additions: number | null, deletions: number | null][]) =>
  ({
    kind: 'ready',
    data: { branch, entries: lines.map(([additions, deletions]) => ({ additions, deletions })) },
  }) as GitTargetStatus;

/** Opens a new chat in a workspace with these folders of this machine. The gateway answers when the test lets it. */
async function showNewChat(workdirs: string[], work: { jobs: object[]; triggers: object[] }) {
  vi.stubGlobal('desktopBridge', createBridgeStandIn());
  const gateway = Promise.withResolvers<void>();
  const opened = openTestWindow({
    store: useStore,
    threads: [
      testThread(1, 1, {
        workspace_id: WORKSPACE,
        participants: workdirs.map((workdir) => ({
          device_id: idOf(40 + workdirs.indexOf(workdir)),
          workdir,
          roles: [],
        })),
      }),
    ],
    answer: () => gateway.promise.then(() => work),
  });
  opened.domain().upsertWorkspace(
    WorkspaceSchema.parse({
      id: WORKSPACE,
      status: 'active',
      updated_at: timeOf(0),
      device_workdirs: { [HERE]: '/code/skerry' },
    }),
  );
  opened.setApp({ defaultWorkdir: null });
  opened.setDomain({ threadsSynced: true, currentDeviceId: HERE, refreshGitChanges: async () => {} });
  const { container, unmount } = await render(
    <div className="bg-surface-page relative h-dvh">
      <NewThreadView tabId={TAB} workspaceId={WORKSPACE} />
    </div>,
  );
  onTestFinished(unmount); // before the session ends
  const know = (workdir: string, status: GitTargetStatus) =>
    opened.setDomain(({ gitChangesByTarget }) => ({
      gitChangesByTarget: new Map(gitChangesByTarget).set(gitTargetKey({ deviceId: HERE, workdir }), status),
    }));
  const box = () => page.getByRole('textbox').element().getBoundingClientRect();
  return { ...opened, container, gateway, know, box };
}

test('what a workspace has going stands above the composer, and goes when it is over', async () => {
  await page.viewport(900, 700);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const work = { jobs: [job(1), job(2)], triggers: [timer(1, 3), timer(2, 9000)] };
  const { calls, container, domain, gateway, know } = await showNewChat([], work);
  const asked = calls.map(({ path }) => path);
  expect(asked).toContain(`/api/jobs?task_id=${THREAD}`);
  expect(asked).toContain(`/api/triggers?task_id=${THREAD}`);
  know('/code/skerry', changesOn('fix/seat-hold', [40, 6], [4, null]));

  gateway.resolve();
  await expect.element(page.getByText('2 running jobs')).toBeVisible();
  await expect.element(page.getByText('2 timers')).toBeVisible();
  expect(container).toHaveTextContent('skerry/fix/seat-hold+44 −6');

  vi.advanceTimersByTime(3100);
  await expect.element(page.getByText('1 timer', { exact: true })).toBeVisible();
  const [first] = domain().jobs;
  if (first) domain().upsertJob({ ...first, status: 'completed', updatedAt: timeOf(5) });
  await expect.element(page.getByText('1 running job', { exact: true })).toBeVisible();
  know('/code/skerry', changesOn('main'));
  await expect.element(page.getByText('fix/seat-hold')).not.toBeInTheDocument();
  expect(container).not.toHaveTextContent('+0');
  vi.useRealTimers();
  expect((await axe.run(container)).violations).toEqual([]);
});

test('a tall draft in a small window takes its room from twenty folders, and covers none', async () => {
  await page.viewport(600, 480);
  const workdirs = Array.from({ length: 20 }, (_, index) => `/code/folder-${index}`);
  const { app, box, container } = await showNewChat(workdirs, { jobs: [], triggers: [] });
  // Neither the gateway nor the repositories ever answer.
  const last = page.getByText('folder-19/');
  await expect.element(last).toBeInTheDocument();
  const short = box().height;
  app().setInputDraft(makeComposerKey('newThread', TAB), 'A line.\n'.repeat(40));
  await expect.poll(() => box().height).toBeGreaterThan(short + 50);

  const send = page.getByRole('button', { name: /send/i }).element().getBoundingClientRect();
  expect(send.bottom).toBeLessThan(480);
  last.element().scrollIntoView();
  expect(last.element().getBoundingClientRect().bottom).toBeLessThan(box().top);
  expect(container.scrollHeight).toBe(480);
});

test('notices stay in the corner, away from a draft in the middle of the page', async () => {
  await page.viewport(900, 700);
  vi.stubGlobal('desktopBridge', createBridgeStandIn());
  openTestWindow({ store: useStore }).app().addToast({ title: 'Archived 1 thread', type: 'info' });
  const { unmount } = await render(
    <div className="relative h-dvh">
      <NewThreadView tabId={TAB} />
      <Toaster />
    </div>,
  );
  onTestFinished(unmount);
  const notice = page.getByRole('status').filter({ hasText: 'Archived 1 thread' });
  await expect.poll(() => notice.element().getBoundingClientRect().bottom).toBe(700 - 16);
});

test('a used-up plan is told of beside the draft, which stays in its place', async () => {
  await page.viewport(900, 700);
  vi.stubGlobal('desktopBridge', createBridgeStandIn());
  const { setDomain } = openTestWindow({ store: useStore });
  const { unmount } = await render(
    <div className="relative h-dvh">
      <NewThreadView tabId={TAB} />
    </div>,
  );
  onTestFinished(unmount);
  const place = () => page.getByRole('textbox').element().getBoundingClientRect().toJSON();
  const before = place();
  setDomain({ usageQuota: { standard: { usagePct: 100 }, premium: { usagePct: 100 } } as UsageQuota });
  const banner = page.getByText("You have exhausted your plan's");
  await expect.element(banner).toBeVisible();
  expect(place()).toEqual(before);
});
