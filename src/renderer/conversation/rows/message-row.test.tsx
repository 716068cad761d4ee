import type { ThreadCostEntry } from '@vorn/client-core/account/costs-slice';
import { testCost } from '@vorn/client-core/account/test-costs';
import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { selectRowKeys } from '@vorn/client-core/transcript/row-keys';
import { beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { steady } from '../../components/ui/test-steady';
import { loadMarkdown } from '../../markdown/markdown-view';
import { useStore } from '../../store/app-store';
import { openTestWindow } from '../../store/test-window';
import { cardMergePolicy } from '../../tools/own-rows';
import { sampleCall } from '../../tools/sample-tool-scope';
import { TranscriptRows } from '../transcript/transcript-rows';
import { createTurns } from '../transcript/turns';
import { TranscriptScope } from '../transcript-scope';
import { CallsToAllowContext } from './calls-to-allow';
import '../../styles/app.css';

beforeAll(loadMarkdown);

/** The errors with which the gateway answers the next changes. */
const refusals: Error[] = [];

const THREAD = idOf(1);
const [ASKED, ANSWER] = [idOf(2), idOf(3)];

const message = (id: string, fields: Partial<ChatMessage>): ChatMessage => ({
  id,
  kind: { type: 'agent', aborted: false },
  content: '',
  threadId: THREAD,
  timestamp: new Date(2026, 4, 21, 9, 47),
  seq: 1,
  ...fields,
});

async function show(
  messages: ChatMessage[],
  {
    flags = {},
    costs = {},
    toAllow = [],
  }: { flags?: Record<string, boolean>; costs?: Record<string, ThreadCostEntry>; toAllow?: readonly string[] } = {},
) {
  await page.viewport(1200, 800);
  let feedback: unknown[] = [];
  const { setDomain, domain, calls } = openTestWindow({
    store: useStore,
    threads: [testThread(1, 1)],
    answer: ({ method, body }) => {
      if (method === 'PUT' && refusals.length > 0) throw refusals.pop();
      if (method === 'PUT') feedback = [{ event_id: ANSWER, ...(body as object) }];
      return { feedback, costs: [] };
    },
  });
  const rows = new Map(messages.map((one) => [one.id, one]));
  setDomain({
    messagesByThread: new Map([[THREAD, rows]]),
    costsByThread: new Map([[THREAD, new Map(Object.entries(costs))]]),
    featureFlags: flags,
  });
  const turns = createTurns()(selectRowKeys(rows, cardMergePolicy(false)));
  const { container } = await render(
    <TranscriptScope threadId={THREAD}>
      <div className="@container/conversation">
        <div className="max-w-conversation px-inset mx-auto">
          <CallsToAllowContext value={toAllow.map((id) => ({ tool_use_id: id, name: 'edit_file', args: {} }))}>
            <TranscriptRows
              threadId={THREAD}
              turns={turns}
              lastTurn={{ current: null }}
              history={new Set(rows.keys())}
            />
          </CallsToAllowContext>
        </div>
      </div>
    </TranscriptScope>,
  );
  const saved = () => calls.filter(({ method }) => method === 'PUT').map(({ body }) => body);
  /** Another device comments on the answer. */
  const writeElsewhere = (comment: string) => {
    feedback = [{ event_id: ANSWER, rating: 0, comment }];
  };
  return { container, domain, saved, writeElsewhere };
}

test.each<[string, Partial<ChatMessage>]>([
  ['Cancelled', { kind: { type: 'status', kind: 'cancelled' }, content: 'Cancelled' }],
  ['Timer fired', { kind: { type: 'status', kind: 'notification', source: 'timer' }, content: 'Timer fired' }],
  ['Error: no seat', { kind: { type: 'error' }, content: 'Error: no seat' }],
  ['Switched to unknown-model', { modelId: 'unknown-model', content: 'Hello' }],
])('says "%s"', async (text, fields) => {
  await show([message(idOf(4), { modelId: 'ouzel' }), message(idOf(5), { seq: 2, ...fields })]);
  await expect.element(page.getByText(text)).toBeVisible();
});

test('a call has no row only while a prompt below asks to allow it', async () => {
  const call = (number: number, agentMessage: string | null) => {
    const toolCalls = [sampleCall('edit_file', { path: 'a.ts' }, { status: 'running', toolUseId: `t${number}` })];
    return message(idOf(number), { kind: { type: 'tool', toolCalls, agentMessage }, seq: number });
  };
  const heightOf = async (messages: ChatMessage[], ...toAllow: string[]) => {
    const { container } = await show(messages, { toAllow });
    return steady(() => container.offsetHeight);
  };
  const height = await heightOf([message(idOf(4), { content: 'May I?' })]);
  const calls = [call(4, 'May I?'), call(5, null)];
  expect(await heightOf(calls, 't4', 't5')).toBe(height);
  expect(await heightOf(calls, 't4')).toBeGreaterThan(height);
  expect(await heightOf(calls)).toBeGreaterThan(height);
});

test('an answer that is being written when the thread is opened shows no open marks', async () => {
  await show([message(ANSWER, { kind: { type: 'agent' }, content: 'It is **wa', seq: null })]);
  await expect.element(page.getByText('It is wa')).toBeVisible();
});

test('a row that cannot be drawn says so, and leaves the others alone', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await show([
    message(ASKED, { kind: { type: 'user' }, content: 'Well?' }),
    message(ANSWER, { content: 7 as never, seq: 2 }),
  ]);
  await expect.element(page.getByText('This message couldn’t be displayed.')).toBeVisible();
  await expect.element(page.getByText('Well?')).toBeVisible();
  expect(log).toHaveBeenCalledWith(
    '[MessageErrorBoundary] message render failed:',
    expect.any(Error),
    expect.any(String),
  );
  log.mockRestore();
});

test('a second click takes a rating back, and another one replaces it', async () => {
  const { saved } = await show([message(ANSWER, { content: 'Yes' })], { flags: { response_feedback: true } });
  const good = page.getByRole('button', { name: 'Rate response good' });
  const bad = page.getByRole('button', { name: 'Rate response bad' });
  for (const button of [good, bad, bad]) {
    const count = saved().length;
    await button.click();
    await expect.poll(() => saved().length).toBe(count + 1);
  }
  expect(saved()).toMatchObject([{ rating: 1 }, { rating: -1 }, { rating: 0 }]);
  await expect.element(good).toHaveAttribute('aria-pressed', 'false');
});

test('a comment is saved however it is closed, unless nothing has changed', async () => {
  const { container, saved, domain } = await show([message(ANSWER, { content: 'Yes' })], {
    flags: { response_feedback: true },
  });
  const open = () => page.getByRole('button', { name: 'Comment on response' }).click();
  const field = page.getByRole('textbox', { name: 'Comment' });
  const comment = () => domain().feedbackByEvent.get(ANSWER)?.comment;

  await open();
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('Two{Shift>}{Enter}{/Shift}lines{Enter}');
  await expect.poll(comment).toBe('Two\nlines');
  await open();
  await userEvent.keyboard(' more{Escape}');
  await expect.poll(comment).toBe('Two\nlines more');
  await open();
  await userEvent.keyboard('  ');
  await page.getByText('Yes').click();
  await expect.element(field).not.toBeInTheDocument();
  expect(saved()).toHaveLength(2);
  await open();
  await page.viewport(400, 800); // too narrow for the columns beside the rows
  await expect.element(page.getByRole('button', { name: 'Comment on response' })).not.toBeInTheDocument();
  await userEvent.keyboard(', and again');
  container.style.contentVisibility = 'hidden'; // as when a key leads to another thread
  await expect.element(field).not.toBeInTheDocument();
  await expect.poll(comment).toBe('Two\nlines more, and again');
  container.style.contentVisibility = '';
  await page.viewport(1200, 800);
  await open();
  await field.fill(' ');
  await open();
  await expect.poll(comment).toBeUndefined();
});

test('a comment that begins with a space keeps what others have written, also once it has been sent', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { saved, writeElsewhere } = await show([message(ANSWER, { content: 'Yes' })], {
    flags: { response_feedback: true },
  });
  const toggle = () => page.getByRole('button', { name: 'Comment on response' }).click();
  const field = page.getByRole('textbox', { name: 'Comment' });
  refusals.push(new Error('No answer'));
  await toggle();
  await field.fill(' Friendly');
  await toggle();
  await expect.poll(saved).toHaveLength(1);
  writeElsewhere('Short\nFriendly');
  await toggle();
  await field.fill(' Friendly and right');
  await toggle();
  await expect.poll(() => saved().at(-1)).toEqual({ rating: 0, comment: 'Short\nFriendly and right' });
  log.mockRestore();
});

test('a comment that the gateway refuses is there to be sent again', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { saved, domain } = await show([message(ANSWER, { content: 'Yes' })], { flags: { response_feedback: true } });
  const toggle = () => page.getByRole('button', { name: 'Comment on response' }).click();
  const field = page.getByRole('textbox', { name: 'Comment' });
  refusals.push(new Error('no'));
  await toggle();
  await field.fill('Too long');
  await toggle();
  await expect.poll(saved).toHaveLength(1);
  await expect.poll(() => domain().feedbackByEvent.size).toBe(0);
  expect(Object.values(useStore.getState().unsavedTexts)).toMatchObject([{ text: 'Too long' }]); // whatever is in view

  await toggle();
  await expect.element(field).toHaveValue('Too long');
  await toggle();
  await expect.poll(() => domain().feedbackByEvent.get(ANSWER)?.comment).toBe('Too long');
  expect(saved()).toHaveLength(2);
  log.mockRestore();
});

test('debug information stands beside a response: its id, its time and what all of it cost', async () => {
  const call = (id: string, apiMessageId: string, seq: number) =>
    message(id, {
      kind: { type: 'tool', toolCalls: [sampleCall('fs.list', { path: '/' })], agentMessage: null },
      apiMessageId,
      seq,
    });
  const { container } = await show(
    [
      message(ASKED, { kind: { type: 'user' }, content: 'Well?' }),
      call(ANSWER, 'first', 2),
      call(idOf(4), 'second', 3),
      call(idOf(5), 'free', 4),
    ],
    {
      flags: { response_feedback: true, debug_info: true },
      costs: { first: testCost(), second: testCost(), other: testCost() },
    },
  );
  expect([...container.querySelectorAll('time')].map(({ textContent }) => textContent)).toHaveLength(2);
  expect(page.getByRole('button', { name: 'Rate response good' }).elements()).toEqual([]); // the answer has no text
  await page.getByText('$0.5000').hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('2 calls · small · step · in 20 · out 10');

  await page.viewport(900, 800);
  await expect.element(page.getByText('$0.5000')).not.toBeVisible();
});
