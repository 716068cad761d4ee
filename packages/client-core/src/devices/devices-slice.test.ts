import { devices, type VDevice } from '@vorn/gateway-api/devices';
import { expect, test } from 'vitest';
import { createTestStore, createWaitingStore } from '../store/test-store';

const ID = '00000000-0000-4000-8000-000000000000';
const idOf = (number: number) => ID.slice(0, -1) + number;

function wireDevice(number: number, { time = 10, workdir = null as string | null } = {}) {
  return {
    device_id: idOf(number),
    slug: `d${number}`,
    default_workdir: workdir,
    tool_approval_policy: 'always_ask',
    is_worker: false,
    is_online: true,
    updated_at: `2025-01-01T00:00:${time}.000Z`,
  };
}

const device = (...args: Parameters<typeof wireDevice>) => devices.VDeviceSchema.parse(wireDevice(...args));
const slugs = (rows: readonly VDevice[]) => rows.map(({ slug }) => slug).join(' ');

test('finds this machine, and says whenever its folder is known or changes', async () => {
  let deviceId: string | null = null;
  const { store, events } = createTestStore({
    answer: () => ({ devices: [wireDevice(1, { workdir: '/one' }), wireDevice(2, { workdir: '/two' })] }),
    ports: { getDeviceId: async () => deviceId },
  });
  const { fetchDevices, adoptCurrentDevice, upsertDevice } = store.getState();
  const workdirs = () => events.splice(0).map((event) => event.name === 'currentDeviceWorkdirChanged' && event.workdir);
  await fetchDevices();
  expect(store.getState().currentDeviceId).toBeNull();
  deviceId = idOf(1);
  await fetchDevices();
  expect(store.getState().currentDeviceId).toBe(idOf(1));
  expect(workdirs()).toEqual(['/one']);

  upsertDevice(device(1, { time: 20, workdir: '/new' }));
  upsertDevice(device(1, { time: 15, workdir: '/old' }));
  upsertDevice(device(2, { time: 20, workdir: '/other' }));
  upsertDevice(device(1, { time: 25 }));
  expect(workdirs()).toEqual(['/new']);
  adoptCurrentDevice(idOf(1));
  adoptCurrentDevice(idOf(2));
  adoptCurrentDevice(idOf(3));
  expect(workdirs()).toEqual(['/other']);
  expect(store.getState().currentDeviceId).toBe(idOf(3));
});

test('a removed device is gone at once, and stays away whatever was fetched before', async () => {
  const { store, answers, events } = createWaitingStore();
  const { upsertDevice, removeDevice, dropDevice, fetchDevices } = store.getState();
  for (const number of [1, 2, 3]) upsertDevice(device(number));
  const fetched = fetchDevices();
  const removed = removeDevice(idOf(1));
  dropDevice(idOf(2));
  expect(slugs(store.getState().devices)).toBe('d3');
  await answers[0]?.({ devices: [1, 2, 3].map((number) => wireDevice(number)) });
  await fetched;
  expect(slugs(store.getState().devices)).toBe('d3');

  await answers[1]?.(new Error('refused'));
  await removed;
  expect(slugs(store.getState().devices)).toBe('d3 d1');
  expect([...store.getState().removedDeviceIds]).toEqual([idOf(2)]);
  expect(events).toMatchObject([{ name: 'opFailed', op: 'removeDevice', message: 'Failed to remove device' }]);
});

test('a device that signs in again is there, whatever is still on its way from before', async () => {
  const { store, answers } = createWaitingStore();
  const { upsertDevice, dropDevice, fetchDevices, updateDeviceName } = store.getState();
  const fetchWhile = async (news: () => void, listed: number[]) => {
    const index = answers.length;
    void fetchDevices();
    news();
    await answers[index]?.({ devices: listed.map((number) => wireDevice(number)) });
    return slugs(store.getState().devices);
  };
  upsertDevice(device(1));
  dropDevice(idOf(1));
  expect(await fetchWhile(() => upsertDevice(device(1, { time: 20 })), [])).toBe('d1');
  expect(await fetchWhile(() => dropDevice(idOf(1)), [1])).toBe('');

  upsertDevice(device(1, { time: 30 }));
  void updateDeviceName(idOf(1), 'Lab');
  await Promise.resolve(); // it is sent in turn
  dropDevice(idOf(1));
  await answers.at(-1)?.({ device: wireDevice(1, { time: 40 }) });
  expect(slugs(store.getState().devices)).toBe('');
  upsertDevice(device(1, { time: 50 }));
  expect(await fetchWhile(() => {}, [])).toBe('');
});

test('a removal that fails after the gateway has called the device removed has come about', async () => {
  const { store, answers, events } = createWaitingStore();
  const { upsertDevice, removeDevice, dropDevice } = store.getState();
  upsertDevice(device(1));
  const removed = removeDevice(idOf(1));
  dropDevice(idOf(1));
  await answers[0]?.(new Error('lost'));
  await removed;
  expect(store.getState().devices).toEqual([]);
  expect(events).toEqual([]);

  upsertDevice(device(1));
  void removeDevice(idOf(1));
  await answers[1]?.(new Error('refused'));
  expect(slugs(store.getState().devices)).toBe('d1');
  expect(events).toMatchObject([{ op: 'removeDevice' }]);
});

test('a change of a device shows as the gateway answers it', async () => {
  const { store, calls, events } = createTestStore({
    answer({ path, body }) {
      if (path.endsWith('refused')) throw new Error('refused');
      return { device: { ...wireDevice(1, { time: 20 }), ...(body as object) } };
    },
  });
  const { updateDeviceName, updateDevicePolicy, updateDeviceWorkdir } = store.getState();
  await updateDevicePolicy(idOf(1), 'always_approve');
  expect(store.getState().devices).toMatchObject([{ toolApprovalPolicy: 'always_approve' }]);
  await updateDeviceName(idOf(1), 'Lab');
  expect(store.getState().devices).toMatchObject([{ friendlyName: 'Lab' }]);
  await updateDeviceWorkdir(idOf(1), '/lab');
  expect(store.getState().devices).toMatchObject([{ defaultWorkdir: '/lab' }]);
  expect(calls.map(({ body }) => body)).toEqual([
    { tool_approval_policy: 'always_approve' },
    { friendly_name: 'Lab' },
    { default_workdir: '/lab' },
  ]);
  await updateDevicePolicy('refused', 'always_ask');
  await updateDeviceName('refused', 'Lab');
  await updateDeviceWorkdir('refused', '/lab');
  expect(events.map((event) => event.name === 'opFailed' && `${event.op}: ${event.message}`)).toEqual([
    'updateDevicePolicy: Failed to update device',
    'updateDeviceName: Failed to rename device',
    'updateDeviceWorkdir: Failed to update workdir',
  ]);
});

test('a new worker is in the list when it is there; that it could not be had is for the caller', async () => {
  let answer: () => unknown = () => ({ devices: [wireDevice(1)] });
  const { store } = createTestStore({ answer: () => answer() });
  await store.getState().createWorkerDevice();
  expect(slugs(store.getState().devices)).toBe('d1');
  answer = () => {
    throw new Error('no more workers');
  };
  await expect(store.getState().createWorkerDevice()).rejects.toThrow('no more workers');
});

test.each([{ device: wireDevice(1) }, new Error('refused')])(
  'a window stays until the gateway has the new folder of a device, or refuses it: %s',
  async (answer) => {
    let isHeld = false;
    const holdWindowFor = async (save: Promise<unknown>) => {
      isHeld = true;
      await save;
      isHeld = false;
    };
    const { store, answers } = createWaitingStore({ holdWindowFor });
    const changed = store.getState().updateDeviceWorkdir(idOf(1), '/lab');
    await Promise.resolve(); // it is sent in turn
    expect(isHeld).toBe(true);
    await answers[0]?.(answer);
    await changed;
    expect(isHeld).toBe(false);
  },
);
