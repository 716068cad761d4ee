import { awaitedAnswer, refusal } from '@vorn/client-core/sending/test-sending';
import type { GatewayCall } from '@vorn/client-core/store/test-store';
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { reachability } from '../../store/gateway/reachability';
import { openTestWindow } from '../../store/test-window';
import { GoalStrip } from './goal-strip';
import '../../styles/app.css';

const threadId = idOf(1);
const wireGoal = {
  task_id: threadId,
  objective: 'No seat is sold twice',
  success_conditions: ['Every seat has\none guest'],
  state: 'executing' as const,
  max_usd: null,
  last_eval_verdict: null,
  last_eval_rationale: null,
  result_summary: null,
};

beforeEach(() => page.viewport(720, 480));

async function showGoal(answer: (call: GatewayCall) => unknown = () => ({ id: 'goal', ...wireGoal })) {
  vi.spyOn(console, 'error').mockReturnValue(); // refusals are logged
  const window = openTestWindow({ store: useStore, threads: [testThread(1, 1)], answer });
  window.domain().applyGoalChanged(threadId, { goal_id: 'goal', ...wireGoal }, 1);
  const show = async () => {
    const { unmount } = await render(<GoalStrip threadId={threadId} />);
    onTestFinished(unmount); // before the session ends
    return unmount;
  };
  const hide = await show();
  return { ...window, show, hide };
}

const button = (name: string) => page.getByRole('button', { name });
const objective = () => page.getByRole('textbox', { name: 'Objective' });
const conditions = () => page.getByRole('textbox', { name: 'Success conditions' });

test('an edit that the gateway refuses stays, also while something else takes its place', async () => {
  let isRefused = true;
  const { calls, show, hide } = await showGoal(({ body }) => {
    if (isRefused) throw refusal(403);
    return { id: 'goal', ...wireGoal, ...(body as object) };
  });
  await button('Edit goal').click();
  await expect.element(objective()).toHaveFocus();
  await userEvent.keyboard(', nor given away{Enter}');
  await expect.poll(() => useStore.getState().toasts).toMatchObject([{ type: 'error' }]);
  await hide();
  await show();
  await expect.element(objective()).toHaveValue('No seat is sold twice, nor given away');

  isRefused = false;
  await button('Save').click();
  await expect.element(page.getByText('No seat is sold twice, nor given away')).toBeVisible();
  await expect.element(objective()).not.toBeInTheDocument();
  expect(calls.at(-1)?.body).toEqual({ objective: 'No seat is sold twice, nor given away' });
});

test('an edit that is saved once the gateway is back closes the form, and leaves the caret where somebody writes', async () => {
  let isAway = true;
  await showGoal(({ body }) => {
    if (isAway) throw new TypeError('Failed to fetch');
    return { id: 'goal', ...wireGoal, ...(body as object) };
  });
  await button('Edit goal').click();
  await conditions().fill('The purser agrees');
  await button('Save').click();
  await expect.poll(() => useStore.getState().toasts).toMatchObject([{ type: 'error' }]);
  await expect.element(conditions()).toHaveValue('The purser agrees');
  const elsewhere = document.body.appendChild(document.createElement('textarea'));
  onTestFinished(() => elsewhere.remove());
  elsewhere.focus();
  const focusRequests = useStore.getState().chatComposerFocusGeneration;
  isAway = false;
  reachability.noteOutage();
  reachability.tellOfAnswer();
  await expect.element(conditions()).not.toBeInTheDocument();
  expect(useStore.getState().chatComposerFocusGeneration).toBe(focusRequests);
});

test('the form is gone when people return after its text was saved', async () => {
  let isAway = true;
  const { calls, show, hide } = await showGoal(({ body }) => {
    if (isAway) throw new TypeError('Failed to fetch');
    return { id: 'goal', ...wireGoal, ...(body as object) };
  });
  await button('Edit goal').click();
  await conditions().fill('The purser agrees');
  await button('Save').click();
  await expect.poll(() => useStore.getState().toasts).toMatchObject([{ type: 'error' }]);
  await hide();
  isAway = false;
  reachability.noteOutage();
  reachability.tellOfAnswer();
  await expect.poll(() => calls.at(-1)?.body).toEqual({ success_conditions: ['The purser agrees'] });
  await expect.poll(() => useStore.getState().unsavedTexts).toEqual({});
  await show();
  await expect.element(button('Edit goal')).toBeVisible();
});

test('what is typed on while the gateway saves is not lost, and nothing else is overwritten', async () => {
  const saved = awaitedAnswer();
  const { calls } = await showGoal(() => saved.promise);
  await button('Edit goal').click();
  await expect.element(conditions()).toHaveValue('Every seat has one guest');
  await conditions().fill('One guest\n\n The purser agrees ');
  await button('Save').click();
  const all = { success_conditions: ['One guest', 'The purser agrees'] };
  await expect.poll(() => calls.at(-1)?.body).toEqual(all);
  await conditions().fill('One guest, one seat');
  saved.resolve({ id: 'goal', ...wireGoal, success_conditions: ['One guest', 'The purser agrees'] });
  await expect.element(button('Save')).not.toHaveAttribute('aria-busy');
  await expect.element(conditions()).toHaveValue('One guest, one seat');
});

test('conditions that are written at two devices at the same time are all there', async () => {
  const { calls, domain } = await showGoal();
  await button('Edit goal').click();
  await conditions().fill('Every seat has one guest\nThe purser agrees');
  const elsewhere = { ...wireGoal, success_conditions: ['Nobody stands', 'Every seat has one guest'] };
  domain().applyGoalChanged(threadId, { goal_id: 'goal', ...elsewhere }, 2);
  await button('Save').click();
  const all = ['Nobody stands', 'Every seat has one guest', 'The purser agrees'];
  await expect.poll(() => calls.at(-1)?.body).toEqual({ success_conditions: all });
});

test('a double click ends the goal, and a further one hides it', async () => {
  await showGoal(() => ({ id: 'goal', ...wireGoal, state: 'cancelled' }));
  await button('End goal').dblClick();
  await expect.element(page.getByText('Goal cancelled')).toBeVisible();
  await button('Dismiss goal').click();
  await expect.element(page.getByRole('region', { name: 'Goal' })).not.toBeInTheDocument();
});
