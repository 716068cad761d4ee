import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../store/app-store';
import { reachability } from '../store/gateway/reachability';
import { openTestWindow } from '../store/test-window';
import { useIsWorkKnown, useWorkspaceWork } from './use-workspace-work';

const THREAD = idOf(1);
const NOTHING = { jobs: [], triggers: [], automations: [], children: [] };

function Panel() {
  const isOpen = useStore((state) => state.sidePanelOpen);
  useWorkspaceWork(THREAD, isOpen);
  return `automations ${useIsWorkKnown(THREAD, 'automations')}, timers ${useIsWorkKnown(THREAD, 'timers')}`;
}

test('an open panel asks for what its workspace has going, and again after an outage or a new connection', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {}); // the expected failures are logged
  let isDown = true;
  const clock = createDrivenClock();
  const { app, calls, setDomain } = openTestWindow({
    store: useStore,
    threads: [1, 2].map((number) => testThread(number, 0, { workspace_id: idOf(9) })),
    ports: { clock },
    answer({ path }) {
      if (isDown && path === `/api/triggers?task_id=${idOf(2)}`) throw new Error('down');
      return NOTHING;
    },
  });
  setDomain({ threadsSynced: true, notificationConnected: true, pushEpoch: 1 });
  await render(<Panel />);
  const asked = () => calls.splice(0).map(({ path }) => path);
  expect(asked()).toEqual([]);

  app().setSidePanelOpen(THREAD, true);
  await expect.element(page.getByText('automations true, timers false')).toBeVisible();
  expect(asked()).toHaveLength(8);

  isDown = false;
  clock.advance(10_000);
  expect(asked()).toEqual([]);
  reachability.noteOutage();
  reachability.tellOfAnswer();
  await expect.element(page.getByText('automations true, timers true')).toBeVisible();
  expect(asked()).toEqual([`/api/triggers?task_id=${idOf(2)}`]);

  clock.advance(10_000);
  setDomain({ pushEpoch: 2 });
  await expect.poll(() => calls.length).toBe(8);
});
