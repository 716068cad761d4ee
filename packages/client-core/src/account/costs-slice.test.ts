import { expect, test } from 'vitest';
import { createTestStore } from '../store/test-store';
import { subagentCost, threadDebugMetrics } from './costs-slice';
import { testCost } from './test-costs';

test('a listing that was read before a live cost does not take it away', async () => {
  const id = '00000000-0000-4000-8000-000000000001';
  const listed = { thread_id: id, request_id: id, category: 'step', model_id: 'small', dollar_cost: '0.5' };
  const tokens = { input_tokens: 1, output_tokens: 1, cache_read_tokens: 0, cache_write_tokens: 0 };
  const { store } = createTestStore({ answer: () => ({ costs: [{ ...listed, ...tokens, created_at: '' }] }) });
  const isHydrated = store.getState().hydrateThreadCosts('parent');
  store.getState().ingestThreadCost('parent', 'live', testCost({ threadId: 'child', category: 'compaction' }));
  await isHydrated;

  const { costsByThread } = store.getState();
  expect(threadDebugMetrics(costsByThread, 'parent')).toMatchObject({ total: 0.75, calls: 2, compactions: 1 });
  expect(subagentCost(costsByThread, 'parent', 'child')).toBe(0.25);
  expect(threadDebugMetrics(costsByThread, 'unknown')).toMatchObject({ total: 0, models: [] });
});
