import '../gallery/publish-bridge';
import { VThreadSchema } from '@vorn/gateway-api/thread';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { endSession, startSession } from '../store/session/running-session';
import { StatusDot } from './status-dot';

test('follows a thread of the session', async () => {
  const { store } = startSession();
  const id = '00000000-0000-4000-8000-000000000001';
  const { container } = await render(<StatusDot threadId={id} size="small" />);
  const dot = () => container.firstElementChild?.className;
  expect(dot()).not.toMatch(/bg-/);
  const updated_at = '2026-05-04T12:00:00.000Z';
  store.getState().upsertThread(VThreadSchema.parse({ id, status: 'completed', prompt: '', updated_at }));
  await expect.poll(dot).toMatch(/size-1.5.* bg-foreground\/15/);
  store.setState({ unackedSeqByThread: new Map([[id, 1]]) });
  await expect.poll(dot).toMatch(/ bg-accent/);
  endSession();
});
