import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { openTestWindow } from '../store/test-window';
import { StatusDot } from './status-dot';

test('follows a thread of the session', async () => {
  const { domain, setDomain } = openTestWindow();
  const { container } = await render(<StatusDot threadId={idOf(1)} size="small" />);
  const dot = () => container.firstElementChild?.className;
  expect(dot()).not.toMatch(/bg-/);
  domain().upsertThread(testThread(1, 1));
  await expect.poll(dot).toMatch(/size-1.5.* bg-foreground\/15/);
  setDomain({ unackedSeqByThread: new Map([[idOf(1), 1]]) });
  await expect.poll(dot).toMatch(/ bg-accent/);
});
