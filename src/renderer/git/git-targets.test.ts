import { RowsById } from '@vorn/client-core/store/rows-by-id';
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { type Workspace, WorkspaceSchema } from '@vorn/gateway-api/workspaces';
import { expect, test } from 'vitest';
import { storeView } from '../store/store-view';
import { openTestWindow } from '../store/test-window';
import { selectWorkspaceGitTargets } from './git-targets';

const [HERE, LAPTOP, WORKER, WORKSPACE] = [11, 12, 13, 31].map(idOf) as [string, string, string, string];

test('the repositories of a workspace are its own, then those of its threads, each once', () => {
  const thread = (count: number, workdirs: Record<string, string>) =>
    testThread(count, count, {
      workspace_id: WORKSPACE,
      participants: Object.entries(workdirs).map(([device_id, workdir]) => ({ device_id, roles: [], workdir })),
    });
  const { setDomain, setApp } = openTestWindow({
    threads: [thread(1, { [LAPTOP]: '/old' }), thread(2, { [LAPTOP]: '/new', [WORKER]: '/bound' }), testThread(3, 3)],
  });
  const workspace = WorkspaceSchema.parse({
    id: WORKSPACE,
    status: 'active',
    updated_at: '2026-01-01',
    device_workdirs: { [LAPTOP]: '/own', [HERE]: '', [WORKER]: '/bound' },
    current_device_id: WORKER,
  });
  setDomain({ workspacesById: new RowsById<Workspace>().with([workspace]), currentDeviceId: HERE });
  setApp({ defaultWorkdir: null });
  const targets = (id: string) => selectWorkspaceGitTargets(storeView(), id).map((one) => [one.deviceId, one.workdir]);
  const all = [
    [WORKER, '/bound'],
    [LAPTOP, '/own'],
    [LAPTOP, '/new'],
    [LAPTOP, '/old'],
  ];
  expect(targets(idOf(1))).toEqual(all);
  expect(targets(WORKSPACE)).toEqual(all);
  expect(targets(idOf(3))).toEqual([[HERE, '~']]);
});
