/*
 * Cuts one of two machines of the same person off from a busy thread, and reconnects it while one
 * request for events is made to fail and the other machine answers an approval. Time moves on in
 * fixed steps by time.pass, and the order of the steps is what makes the case.
 */
import { send } from '@vorn/gateway/test-client';
import { expect, test, vi } from 'vitest';
import { Dice } from './dice';
import { close, compareWithNewcomer } from './expectations';
import { Machine } from './machine';
import * as code from './window';
import { startWorld } from './world';

test('after a long cut in a busy thread, a window shows what a newcomer sees, and the open approval once', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  const world = await startWorld(new Dice(1));
  const { time } = world;
  const desk = new Machine('desk', 0, world, code);
  const laptop = new Machine('laptop', 0, world, code);
  for (const machine of [desk, laptop]) await machine.signIn();
  desk.startToolbox();
  const { window, network } = desk.openWindow();
  const { window: elsewhere } = laptop.openWindow();
  const threadId = desk.newId();
  await desk.call('POST', '/api/tasks', { id: threadId, prompt: 'look' });
  await time.pass(1000);
  for (const page of [window, elsewhere]) void page.open(threadId);
  await time.pass(1000);

  const prompts: (string | undefined)[] = [];
  window.subscribe(({ pendingPromptsByThread }) => {
    const prompt = pendingPromptsByThread.get(threadId)?.promptId;
    // The list starts empty, so a start without a prompt isn't recorded, but a prompt that goes
    // away later is, as undefined.
    if (prompt !== prompts.at(-1)) prompts.push(prompt);
  });
  network.setOnline(false);
  for (const prompt of [...Array(6).fill('tools'), 'approval', 'tools', 'approval']) {
    await desk.call('POST', `/api/tasks/${threadId}/messages`, { prompt, queued: true });
  }
  await time.pass(60_000);
  // Must be in place before the window is back online, as it hits a single request.
  const fault = { match: `GET /api/tasks/${threadId}/events`, status: 500, code: 'INTERNAL_ERROR', times: 1 };
  await send(`${world.url}/_faults`, 'POST', fault, {}, world.way);
  network.setOnline(true);
  void elsewhere.state().respondToToolApproval(threadId, 'allow'); // the agent then goes on at once
  await time.pass(60_000);
  // A prompt that showed, went away and gave way to another would leave three entries.
  expect(prompts).toHaveLength(1);
  expect((await compareWithNewcomer([desk, laptop], code)).problems).toEqual([]);
  for (const machine of [desk, laptop]) expect(await close(machine)).toEqual([]);
  await world.end();
});
