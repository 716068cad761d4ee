import { expect, test } from 'vitest';
import type { ThreadSendPatch } from './pending-sends';
import { idOf, openThreads, testThread, timeOf } from './test-threads';

const send = (fields: Partial<ThreadSendPatch> = {}): ThreadSendPatch => ({
  sentAt: timeOf(50),
  busy: true,
  gateAt: timeOf(0),
  pins: {},
  ...fields,
});

test('a message makes its thread busy and recent until the service has news of it', () => {
  const { upsertThread, issueThreadSend, ackThreadSend, applyThreadTransition, thread, state } = openThreads();
  upsertThread(testThread(1, 10));
  const id = issueThreadSend(idOf(1), send({ pins: { modelId: 'm', modelAuto: false } }));
  const shown = { status: 'running', lastInteractionAt: timeOf(50), modelId: 'm' };
  expect(thread(1)).toMatchObject(shown);
  // Written before the agent began to work, whether the message is accepted by then or not.
  upsertThread(testThread(1, 11));
  ackThreadSend(id);
  ackThreadSend('unknown');
  upsertThread(testThread(1, 12));
  expect(thread(1)).toMatchObject(shown);
  applyThreadTransition(idOf(1), 'completed', null, timeOf(14));
  expect(thread(1)).toMatchObject({ ...shown, status: 'completed' });
  upsertThread(testThread(1, 13));
  expect(thread(1)).toMatchObject({ ...shown, status: 'completed' });
  upsertThread(testThread(1, 14, { completed_at: timeOf(14), model_id: 'm' }));
  expect(state().pendingThreadSends).toEqual([]);
  expect(thread(1)?.lastInteractionAt).toBe(timeOf(14));
});

test('a thread that waits for something looks busy until the service has accepted the message', () => {
  const { upsertThread, issueThreadSend, ackThreadSend, thread } = openThreads();
  const waits = { status: 'suspended', completed_at: null };
  upsertThread(testThread(1, 10, waits));
  const id = issueThreadSend(idOf(1), send({ gateAt: null }));
  upsertThread(testThread(1, 11, waits));
  expect(thread(1)?.status).toBe('running');
  ackThreadSend(id);
  expect(thread(1)?.status).toBe('suspended');
});

test('a message that is not accepted yet stays until a record shows it, its time included', () => {
  const { upsertThread, issueThreadSend, ackThreadSend, settleThreadSend, state } = openThreads();
  const pending = () => state().pendingThreadSends.length;
  upsertThread(testThread(1, 10));
  const queued = send({ busy: false, pins: { reasoningEffort: 'high' } });
  issueThreadSend(idOf(1), queued);
  upsertThread(testThread(1, 49, { reasoning_effort: 'high' }));
  expect(pending()).toBe(1);
  upsertThread(testThread(1, 50));
  expect(pending()).toBe(0);
  const accepted = issueThreadSend(idOf(1), { ...queued, sentAt: timeOf(60) });
  ackThreadSend(accepted);
  expect(pending()).toBe(0);
  settleThreadSend(issueThreadSend(idOf(1), send()));
  expect(pending()).toBe(0);
});

test('each choice shows as the newest message made it', () => {
  const { upsertThread, issueThreadSend, thread, state } = openThreads();
  upsertThread(testThread(1, 10));
  issueThreadSend(idOf(2), send({ pins: { modelId: 'other thread' } }));
  issueThreadSend(idOf(1), send({ pins: { modelId: 'first', reasoningEffort: 'low' } }));
  issueThreadSend(idOf(1), send({ pins: { reasoningEffort: 'high' } }));
  expect(thread(1)).toMatchObject({ modelId: 'first', reasoningEffort: 'high' });
  expect(state().pendingThreadSends.map(({ patch }) => patch.pins)).toEqual([
    { modelId: 'other thread' },
    { modelId: 'first' },
    { reasoningEffort: 'high' },
  ]);
});
