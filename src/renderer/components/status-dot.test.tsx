import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { openTestWindow } from '../store/test-window';
import { StatusDot, ThreadDot } from './status-dot';

const APPROVAL = { status: 'suspended', suspendedReason: 'awaiting_approval' } as const;
const DEVICE = { status: 'suspended', suspendedReason: 'awaiting_device' } as const;
const plain = <Status extends string>(status: Status) => ({ status, suspendedReason: null });

test.each([
  { thread: null, isUnread: true, look: '' },
  { thread: APPROVAL, isUnread: false, look: 'pulse bg-accent' },
  { thread: DEVICE, isUnread: true, look: 'bg-accent' },
  { thread: plain('failed'), isUnread: true, look: 'bg-error' },
  { thread: plain('failed'), isUnread: false, look: 'bg-error/40' },
  { thread: plain('running'), isUnread: true, look: 'pulse bg-foreground/50' },
  { thread: plain('completed'), isUnread: false, look: 'bg-foreground/15' },
])('a thread ($thread.status, unread: $isUnread) has a dot "$look"', async ({ thread, isUnread, look }) => {
  const { container } = await render(<ThreadDot thread={thread} isUnread={isUnread} />);
  const classes = [...(container.firstElementChild?.classList ?? [])];
  expect(classes.filter((name) => /^bg-|^pulse$/.test(name)).join(' ')).toBe(look);
  expect(classes).toContain('size-2');
});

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
