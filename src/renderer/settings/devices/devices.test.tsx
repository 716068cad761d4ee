import type { GatewayCall } from '@vorn/client-core/store/test-store';
import { idOf, timeOf } from '@vorn/client-core/threads/test-threads';
import { HttpError } from '@vorn/gateway-api/http-error';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createBridgeStandIn } from '../../gallery/bridge-stand-in';
import { useStore } from '../../store/app-store';
import { openTestWindow } from '../../store/test-window';
import { SettingsView } from '../settings-view';
import '../../styles/app.css';

const [HERE, PHONE, SERVER, WORKER] = [1, 2, 3, 4].map(idOf) as [string, string, string, string];

const wireDevice = (device_id: string, fields: object = {}) => ({
  device_id,
  slug: device_id,
  is_worker: false,
  is_online: true,
  tool_approval_policy: 'always_ask',
  updated_at: timeOf(0),
  ...fields,
});

const worker = wireDevice(WORKER, { is_worker: true, is_online: false });

interface Options {
  /** Throws the error with which the gateway refuses a call. All other calls have the effect that they ask for. */
  check?(call: GatewayCall): unknown;
  folders?: string[];
}

async function openDevices(listed: ReturnType<typeof wireDevice>[], { check, folders = [] }: Options = {}) {
  vi.spyOn(console, 'error').mockReturnValue(); // refused requests are logged
  vi.stubGlobal(
    'desktopBridge',
    createBridgeStandIn({
      showOpenDialog: async () => ({ canceled: folders.length === 0, filePaths: folders.splice(0, 1) }),
    }),
  );
  let devices = listed;
  let time = 0;
  const window = openTestWindow({
    store: useStore,
    async answer(call) {
      const { method, path, body } = call;
      await check?.(call);
      if (path === '/api/devices/worker') devices = [...devices, worker];
      if (method === 'GET') return { devices, total_count: devices.length };
      const device = devices.find(({ device_id }) => path.endsWith(device_id));
      return { device: { ...device, ...(body as object), updated_at: timeOf(++time) } };
    },
  });
  window.setDomain({ notificationConnected: true, currentDeviceId: HERE });
  const { unmount } = await render(
    <div style={{ position: 'relative', height: 900 }}>
      <SettingsView tab="devices" />
    </div>,
  );
  onTestFinished(unmount); // before the session ends
  const sent = () => window.calls.filter(({ method }) => method !== 'GET').map(({ method, body }) => body ?? method);
  return { ...window, sent };
}

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = page.getByRole('textbox', { name: 'Device name' });

test('each device says what and where it is, and only another computer can be removed', async () => {
  const { setApp } = await openDevices([
    wireDevice(HERE, { friendly_name: 'Harbour', os: 'macOS 26' }),
    wireDevice(PHONE, { friendly_name: '', is_online: false }),
    worker,
  ]);
  await expect.element(page.getByText('macOS 26 · This machine')).toBeVisible();
  const words = () =>
    page
      .getByText(/^(Online|Offline|Idle|Unknown)$/)
      .elements()
      .map((word) => word.textContent);
  expect(words()).toEqual(['Online', 'Offline', 'Idle']);
  for (const name of ['Harbour', 'Device', 'Worker']) {
    const { width, height } = button(name).element().getBoundingClientRect();
    await button(name).click({ position: { x: width - 23, y: height / 2 } }); // on the arrow
  }
  await expect.element(page.getByRole('button', { name: 'Workdir' }).first()).toBeEnabled();
  expect(
    page
      .getByRole('button', { name: 'Workdir' })
      .elements()
      .map((control) => control.matches(':disabled')),
  ).toEqual([false, true, true]);
  expect(button('Remove').elements()).toHaveLength(1);
  setApp({ networkOnline: false });
  await expect.poll(words).toEqual(['Unknown', 'Unknown', 'Unknown']);
});

test('a name that was refused is in its field when somebody tries again', async () => {
  let isRefused = true;
  const { app, sent } = await openDevices([wireDevice(HERE, { hostname: 'harbour' })], {
    check({ method }) {
      if (method === 'PATCH' && isRefused) throw new Error('refused');
    },
  });
  await button('Rename harbour').click();
  await userEvent.keyboard('   {Enter}');
  await button('Rename harbour').click();
  await userEvent.keyboard(' Pier {Enter}');
  await vi.waitFor(() => expect(app().toasts).toMatchObject([{ title: 'Failed to rename device' }]));
  await button('Rename harbour').click();
  await expect.element(field).toHaveValue('Pier');
  isRefused = false;
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Rename Pier')).toBeVisible();
  await userEvent.keyboard(' and typed on{Enter}');
  expect(sent()).toEqual([{ friendly_name: 'Pier' }, { friendly_name: 'Pier' }]);
  while (!document.activeElement?.matches('[aria-label="Rename Pier"]')) await userEvent.tab();
  await userEvent.keyboard('{Enter}Quay{Escape}{Enter}');
  await expect.element(field).toHaveValue('Pier');
});

test('the folder and the policy show at once, and as before when they are refused', async () => {
  const refusals: (() => void)[] = [];
  const { app, sent } = await openDevices([wireDevice(HERE, { default_workdir: '/home/ada/code' })], {
    check: ({ method }) =>
      method === 'PATCH' && new Promise((_, refuse) => refusals.push(() => refuse(new Error('no')))),
    folders: ['/home/ada/boats'],
  });
  await button('Device').click();
  await button('Workdir ~/code').click();
  await expect.element(button('Workdir ~/boats')).toBeVisible();
  await button('Tool approval Ask All').click();
  await button('Approve All').click();
  await expect.element(button('Tool approval Approve All')).toBeVisible();
  refusals[0]?.();
  await expect.element(button('Workdir ~/code')).toBeVisible();
  await expect.poll(() => refusals.length).toBe(2);
  refusals[1]?.();
  await expect.element(button('Tool approval Ask All')).toBeVisible();
  expect(sent()).toEqual([{ default_workdir: '/home/ada/boats' }, { tool_approval_policy: 'always_approve' }]);
  expect(app().toasts.map(({ title }) => title)).toEqual(['Failed to update workdir', 'Failed to update device']);
});

test('a device is removed once its owner has read which', async () => {
  const { sent, domain } = await openDevices([wireDevice(HERE), wireDevice(SERVER, { hostname: 'quay' })]);
  await button('quay').click();
  await button('Remove').click();
  const dialog = page.getByRole('dialog', { name: 'Remove device?' });
  await expect.element(dialog).toHaveTextContent('quay will be disconnected');
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  await button('Remove').click();
  await dialog.getByRole('button', { name: 'Remove' }).click();
  await expect.element(button('quay')).not.toBeInTheDocument();
  expect(sent()).toEqual(['DELETE']);
  expect(domain().devices).toHaveLength(1);
});

test('a worker that could not be had says why, and one that could takes the place of the offer', async () => {
  let isRefused = true;
  await openDevices([wireDevice(HERE)], {
    check({ path }) {
      const reason = { code: 'NO_WORKERS', message: 'All workers are taken', retryable: false };
      if (path.endsWith('/worker') && isRefused) throw new HttpError(503, reason, null);
    },
  });
  await button('Create Worker').click();
  await expect.element(page.getByText('All workers are taken')).toBeVisible();
  isRefused = false;
  await button('Create Worker').click();
  await expect.element(button('Worker')).toBeVisible();
  await expect.element(page.getByText('No worker yet')).not.toBeInTheDocument();
});

test('without devices the page says so, also when they could not be loaded', async () => {
  await openDevices([], {
    check() {
      throw new Error('refused');
    },
  });
  await expect.element(page.getByText('No devices found')).toBeVisible();
});
