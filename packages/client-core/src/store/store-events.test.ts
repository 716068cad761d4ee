/*
 * Checks the event bus while its listeners change or fail during a call. Listeners write to
 * `heard`, whose order and length show who was called.
 */
import { expect, test, vi } from 'vitest';
import { VornStoreEventBus } from './store-events';

test('an event reaches those who listened when it was raised, once each and in order', () => {
  const bus = new VornStoreEventBus();
  const heard: string[] = [];
  const late = () => heard.push('late');
  const stopFirst = bus.on('threadNotificationsRead', ({ threadId }) => {
    heard.push(`first ${threadId}`);
    // Both removals and the addition happen in the middle of `emit`, which goes through a copy of
    // the listeners: `second` is still called and `late` is not.
    stopFirst();
    stopSecond();
    bus.on('threadNotificationsRead', late);
  });
  const stopSecond = bus.on('threadNotificationsRead', () => heard.push('second'));
  bus.emit('threadNotificationsRead', { threadId: 't1' });
  bus.emit('threadDeleted', { threadIds: ['t1'] });
  expect(heard).toEqual(['first t1', 'second']);
  // Added for the second time, yet heard once, as the listeners are kept in a set.
  bus.on('threadNotificationsRead', late);
  bus.emit('threadNotificationsRead', { threadId: 't2' });
  expect(heard.slice(2)).toEqual(['late']);
});

test('a listener that fails stops neither the others nor the action that raised the event', () => {
  // Keeps the expected error out of the output and counts it.
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const bus = new VornStoreEventBus();
  const heard: string[] = [];
  bus.on('threadNotificationsRead', () => {
    throw new Error('no such screen');
  });
  bus.on('threadNotificationsRead', ({ threadId }) => heard.push(threadId));
  bus.emit('threadNotificationsRead', { threadId: 't1' });
  expect(heard).toEqual(['t1']);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});
