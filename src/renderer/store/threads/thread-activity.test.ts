/*
 * Checks that the selector for a thread's activity keeps returning one object until that activity
 * changes, which spares screens needless renders.
 */
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { expect, test } from 'vitest';
import { storeView } from '../store-view';
import { openTestWindow } from '../test-window';
import { selectUIThreadStateFor } from './thread-activity';

test('what a thread does is the same object for as long as it does the same', () => {
  const { app, domain } = openTestWindow({ threads: [testThread(1, 1, { status: 'running' })] });
  const select = selectUIThreadStateFor(idOf(1));
  const waiting = select(storeView());
  expect(waiting).toEqual({ type: 'awaiting_api_response' });
  // A change to another thread replaces the session's state, yet the selected object must stay the
  // same.
  domain().upsertThread(testThread(2, 1));
  expect(select(storeView())).toBe(waiting);
  app().setThreadTokens(idOf(1), 7);
  expect(select(storeView())).toEqual({ type: 'inferencing', tokens: 7 });
  // No thread and an unknown thread give the very same shared object.
  expect(selectUIThreadStateFor(null)(storeView())).toBe(selectUIThreadStateFor(idOf(3))(storeView()));
});
