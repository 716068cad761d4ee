import { idOf, testThread, timeOf } from '@vorn/client-core/threads/test-threads';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { expect, test } from 'vitest';
import { storeView } from '../store/store-view';
import { openTestWindow } from '../store/test-window';
import { specificTargets, threadDeviceTargets } from './thread-folders';

test('tells the folders that were chosen for the work, each once, and not where a device always begins', () => {
  const [laptop, server] = [idOf(91), idOf(92)];
  const on = (device_id: string, workdir: string | null) => ({ device_id, workdir, roles: ['tools'] });
  const { domain, setDomain } = openTestWindow({
    threads: [
      testThread(1, 10, {
        workspace_id: idOf(1),
        participants: [on(laptop, '/home/ann/map'), on(server, '/srv/tiles')],
      }),
      testThread(2, 20, { workspace_id: idOf(1), participants: [on(laptop, '/home/ann/work'), on(server, null)] }),
    ],
  });
  setDomain({
    devices: [
      { deviceId: laptop, defaultWorkdir: '~/work' },
      { deviceId: server, defaultWorkdir: '/srv' },
    ] as never,
  });
  domain().upsertWorkspace(
    workspaces.WorkspaceSchema.parse({
      id: idOf(1),
      status: 'active',
      updated_at: timeOf(0),
      device_workdirs: { [laptop]: '~/map', [server]: '' },
    }),
  );
  expect(specificTargets(storeView(), idOf(1), idOf(1))).toEqual([
    { deviceId: laptop, workdir: '~/map' },
    { deviceId: server, workdir: '/srv/tiles' },
  ]);
  expect(threadDeviceTargets(storeView(), idOf(2))).toEqual([
    { deviceId: laptop, workdir: '/home/ann/work' },
    { deviceId: server, workdir: '/srv' },
  ]);
});
