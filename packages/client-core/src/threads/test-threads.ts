import { VThreadSchema } from '@vorn/gateway-api/thread';
import { createWaitingStore } from '../store/test-store';
import { findThreadById } from './thread-selectors';

export const idOf = (number: number) => `00000000-0000-4000-8000-${String(number).padStart(12, '0')}`;
export const timeOf = (second: number) => new Date(Date.UTC(2026, 0, 1) + second * 1000).toISOString();

/** For tests: a thread as the gateway sends it. `second` is when it was last written, long after its agent has ended. */
export function wireThread(number: number, second: number, fields: object = {}) {
  const end = { status: 'completed', completed_at: timeOf(0) };
  return { id: idOf(number), prompt: '', ...end, updated_at: timeOf(second), ...fields };
}

export const testThread = (...args: Parameters<typeof wireThread>) => VThreadSchema.parse(wireThread(...args));

/** For tests: a store whose requests wait for the test's answers. `thread` returns a thread as screens show it. */
export function openThreads() {
  const { store, calls, ...others } = createWaitingStore();
  return {
    ...others,
    ...store.getState(),
    state: store.getState,
    thread: (number: number) => findThreadById(store.getState(), idOf(number)),
    sent: () => calls.map(({ body }) => Object.values(body as object)[0]),
  };
}
