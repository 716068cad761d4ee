import { afterEach, expect, test, vi } from 'vitest';
import { mintRuntimeId } from './runtime-id';
import { createStoreContext, type StorePorts } from './store-context';
import { VornStoreEventBus } from './store-events';

const ports = {} as StorePorts;

afterEach(() => {
  vi.unstubAllGlobals();
});

test('turns off only the modules that the host names', () => {
  const { modules } = createStoreContext(ports, { integrations: false });
  expect(Object.entries(modules).filter(([, on]) => !on)).toEqual([['integrations', false]]);
  expect(Object.keys(modules)).toHaveLength(7);
});

test("takes ids from the host's source, else from the platform's, else fails", () => {
  expect(createStoreContext({ ...ports, randomUUID: () => 'mine' }).uuid()).toBe('mine');
  expect(createStoreContext(ports).uuid()).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[\da-f]{4}-[\da-f]{12}$/);
  vi.stubGlobal('crypto', {});
  expect(() => createStoreContext(ports)).toThrow('supply ports.randomUUID');
});

test('session runtimes never share an id', () => {
  const [, first] = mintRuntimeId().split('-');
  expect(mintRuntimeId()).toBe(`session-${Number(first) + 1}`);
});

test('an event reaches those who listened when it was raised, once each and in order', () => {
  const bus = new VornStoreEventBus();
  const heard: string[] = [];
  const late = () => heard.push('late');
  const stopFirst = bus.on('threadNotificationsRead', ({ threadId }) => {
    heard.push(`first ${threadId}`);
    stopFirst();
    stopSecond();
    bus.on('threadNotificationsRead', late);
  });
  const stopSecond = bus.on('threadNotificationsRead', () => heard.push('second'));
  bus.emit('threadNotificationsRead', { threadId: 't1' });
  bus.emit('threadDeleted', { threadIds: ['t1'] });
  expect(heard).toEqual(['first t1', 'second']);
  bus.on('threadNotificationsRead', late);
  bus.emit('threadNotificationsRead', { threadId: 't2' });
  expect(heard.slice(2)).toEqual(['late']);
});
