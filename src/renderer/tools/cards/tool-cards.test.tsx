/*
 * Tests the cards and their contents in a browser, since much of what they check is layout: scroll
 * positions, focus, animation and what is in view. Most card tests draw through `showCard`, which
 * opens a test window first and can then draw the same card with a changed call. The terminal and
 * question tests render their component directly and compare its whole text, so a change of
 * wording there breaks them.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { jobs } from '@vorn/gateway-api/jobs';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestWindow } from '../../store/test-window';
import { SampleToolScope, sampleCall } from '../sample-tool-scope';
import { AskUserContent } from './ask-user-content';
import { BashTerminal } from './bash-terminal';
import { travelDuration } from './card-frame';
import { ToolCallCollapsible } from './important-tool-card';
import '../../styles/app.css';

const lines = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => `line ${from + index}\n`).join('');
const edit = { path: 'a.ts', old_string: 'const a = 1;', new_string: 'const b = 1;' };
const running = { status: 'running', result: null, outcome: null } as const;

/**
 * This fits tests with a single card, because `element()` throws when more than one button
 * matches.
 */
const header = () => page.getByRole('button');
const isOpen = () => header().element().getAttribute('aria-expanded');

/** Draws a card. `draw` draws it again with another call. */
async function showCard(first: ToolCallInfo, collapsed = false) {
  const { setDomain, domain } = openTestWindow({ answer: () => [] });
  const card = (tc: ToolCallInfo, isCollapsed: boolean): ReactNode => (
    <SampleToolScope>
      <ToolCallCollapsible tc={tc} collapsed={isCollapsed} />
    </SampleToolScope>
  );
  const { container, rerender } = await render(card(first, collapsed));
  return {
    container,
    setDomain,
    domain,
    // Leaving out the second argument sets `collapsed` to false; it does not keep the value from
    // the draw before.
    draw: (tc: ToolCallInfo, isCollapsed = false) => rerender(card(tc, isCollapsed)),
  };
}

test('a card follows its turn until its user opens or closes it', async () => {
  const call = sampleCall('edit_file', edit);
  const { container, draw } = await showCard(call);
  expect(isOpen()).toBe('true');
  await draw(call, true);
  expect(isOpen()).toBe('false');
  // The header changes its state at once, but the body stays in the page while the card closes, so
  // its removal has to be waited for.
  await vi.waitFor(() => expect(container.querySelector('del')).toBeNull());

  await header().click();
  // Going to false and back to true repeats the change that closed the card above. This time the
  // click has made the choice, and the card must stay open.
  await draw(call, false);
  await draw(call, true);
  expect(isOpen()).toBe('true');
  expect(container.textContent).toContain('const b = 1;');
});

test('a card out of view closes at once', async () => {
  openTestWindow({ answer: () => [] });
  const call = sampleCall('edit_file', edit);
  // The second card lies 5000 pixels further down, out of view, while the first is in view. Both
  // get the same change.
  const cards = (collapsed: boolean) => (
    <SampleToolScope>
      <ToolCallCollapsible tc={call} collapsed={collapsed} />
      <div style={{ marginTop: 5000, contentVisibility: 'auto' }}>
        <ToolCallCollapsible tc={call} collapsed={collapsed} />
      </div>
    </SampleToolScope>
  );
  const { container, rerender } = await render(cards(false));
  await vi.waitFor(() => expect(container.querySelectorAll('del')).toHaveLength(2));
  // Observers are called in the order in which they were made. So when this one is called, the cards know whether they
  // are in view.
  await new Promise((resolve) => new IntersectionObserver(resolve).observe(container));
  // A frame and a task after it let the updates that the observers set off finish before `animate`
  // is watched.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  const animate = vi.spyOn(Element.prototype, 'animate');
  await rerender(cards(true));
  // Two cards close but only one animation starts, that of the card in view.
  expect(animate).toHaveBeenCalledOnce();
  await vi.waitFor(() => expect(container.querySelector('del')).toBeNull());
});

test('a call is a still line until it runs, and stays open when it fails', async () => {
  const call = sampleCall('edit_file', edit, running);
  const { container, draw } = await showCard({ ...call, status: 'pending' });
  await expect.element(header()).toBeDisabled();
  await draw(call);
  expect(isOpen()).toBe('true');
  // The element is kept to show that a failure updates the card in place. A card mounted anew
  // would lose what its user had opened.
  const card = container.firstElementChild;

  await draw({ ...call, status: 'completed', outcome: 'error', isError: true, result: 'It is read-only.' });
  expect(isOpen()).toBe('true');
  expect(container.firstElementChild).toBe(card);
  expect(container.textContent).toContain('It is read-only.');
  // The path alone is left, as a failed call shows no line counts.
  expect(header().element().textContent).toBe('a.ts');

  // `isError` stays true here, so this also checks that a cancelled call gets the icon for
  // cancelled and not the one for failed.
  await draw({ ...call, status: 'completed', outcome: 'cancelled', isError: true, result: 'Stopped.' });
  expect(container.querySelector('.lucide-circle-minus')).not.toBeNull();
});

test('a command that goes on as a job keeps its card, and ends as the job does', async () => {
  const call = sampleCall('bash', { command: 'npm test' }, { ...running, outputChunks: ['one\n'] });
  const { container, draw, domain, setDomain } = await showCard(call, true);
  // The card began closed. Opening it by hand is what must last through the handover and the end
  // of the job, although `collapsed` stays true.
  await header().click();
  // The call itself ends with success as soon as the job takes over, so from here on only the job
  // can tell how the command fares.
  const handedOver: ToolCallInfo = {
    ...call,
    status: 'completed',
    outcome: 'success',
    result: 'Job 1 runs.',
    resultMetadata: { type: 'spawn_job', jobId: 'job', handle: '1' } as never,
  };
  // The schema checks the sample, so each field must be valid. The job shares its handle and
  // `tool_use_id` with the call; its id is not the `jobId` in the call's metadata.
  const job = (status: string, inner: object) =>
    jobs.VJobSchema.parse({
      id: '00000000-0000-4000-8000-000000000001',
      handle: '1',
      tool_use_id: call.toolUseId,
      status,
      inner: { tool_name: 'bash', args: {}, is_error: false, ...inner },
      created_at: '2025-01-01T05:00:00Z',
      updated_at: '2025-01-01T06:00:00Z',
    });
  domain().upsertJob(job('running', {}));
  await draw(handedOver, true);
  await expect.element(page.getByText('Running in background')).toBeVisible();
  // Output is stored under the id of the job, not under its handle.
  setDomain({ jobOutputs: new Map([['00000000-0000-4000-8000-000000000001', 'one\ntwo\n']]) });
  await expect.element(page.getByText('two')).toBeVisible();

  // The call still says success, so the icon for failure below can come only from the job.
  setDomain({ jobs: [job('failed', { is_error: true, result: 'one\ntwo\nout of memory' })] });
  await expect.element(page.getByText('out of memory')).toBeVisible();
  expect(isOpen()).toBe('true');
  expect(container.querySelector('.lucide-octagon-x')).not.toBeNull();
});

test('keys go from header to header, and into what scrolls', async () => {
  openTestWindow();
  await render(
    <SampleToolScope>
      <ToolCallCollapsible tc={sampleCall('edit_file', edit)} collapsed={false} />
      <ToolCallCollapsible tc={sampleCall('write_file', { path: 'b', content: lines(0, 99) })} collapsed={false} />
      <ToolCallCollapsible tc={sampleCall('edit_file', edit)} collapsed={false} />
    </SampleToolScope>,
  );
  const ring = (element: Element | null) => getComputedStyle(element as Element, '::after').display;
  const reached: string[] = [];
  for (let step = 0; step < 4; step++) {
    await userEvent.keyboard('{Tab}');
    const { activeElement } = document;
    reached.push(activeElement?.tagName ?? '');
    expect(ring(activeElement?.closest('.rounded-card') ?? null)).toBe('block');
  }
  // The DIV is the scroll box of the written file with its 99 lines. The edits are one line long
  // and have nothing to scroll, so Tab passes over their boxes.
  expect(reached).toEqual(['BUTTON', 'BUTTON', 'DIV', 'BUTTON']);
});

test('the terminal of a running command follows its output, but stands still for a reader who has scrolled up', async () => {
  const call = sampleCall('bash', { command: 'make' }, running);
  const at = (to: number, rest: Partial<ToolCallInfo> = {}) => (
    <BashTerminal tc={{ ...call, outputChunks: [lines(0, to)], ...rest }} />
  );
  const { container, rerender } = await render(at(20));
  const box = container.querySelector('.overflow-y-auto') as HTMLElement;
  // Pixels left below the visible part, 0 at the very end. The checks allow less than 1, because
  // scroll positions can be fractions.
  const fromEnd = () => box.scrollHeight - box.clientHeight - box.scrollTop;
  const scrollTo = async (top: number) => {
    // The browser sends the scroll event some time after the position is set, so the listener is
    // added first and then awaited.
    const scrolled = new Promise((resolve) => box.addEventListener('scroll', resolve, { once: true }));
    box.scrollTop = top;
    await scrolled;
  };
  expect(fromEnd()).toBeLessThan(1);
  await rerender(at(40));
  expect(fromEnd()).toBeLessThan(1);
  await rerender(at(45, { status: 'completed', outcome: 'cancelled' }));
  expect(fromEnd()).toBeLessThan(1);
  await rerender(at(46));

  // They scroll up by less than was written in the same frame.
  const written = new Promise((resolve) =>
    new MutationObserver(resolve).observe(box, { subtree: true, childList: true, characterData: true }),
  );
  // The draw is not awaited yet, so that the reader's scroll falls between the writing of the new
  // text and the end of the draw.
  const drawn = rerender(at(60));
  await written;
  await scrollTo(box.scrollTop - 100);
  await drawn;
  const { scrollTop, textContent } = box;
  await rerender(at(2000));
  // Both position and text stand still: while the reader is further up, the new lines are not even
  // put into the box.
  expect([box.scrollTop, box.textContent]).toEqual([scrollTop, textContent]);

  // The browser limits this to the greatest possible position. Reaching the end makes the terminal
  // follow again, now with the beginning of the 2000 lines left out.
  await scrollTo(box.scrollHeight);
  await expect.element(page.getByText('… earlier output hidden while running')).toBeInTheDocument();
  expect(fromEnd()).toBeLessThan(1);
  await rerender(at(2000, { status: 'completed', result: lines(0, 2000), outcome: 'success' }));
  expect(container.textContent).toContain('line 0\n');
  expect(fromEnd()).toBeLessThan(1);
});

const bash = (exitCode: number, stdout: string) =>
  ({
    type: 'bash',
    exitCode,
    outputTruncated: true,
    durationMs: 1,
    stdout,
    stderr: null,
    stdoutTotalBytes: 20_000,
    stderrTotalBytes: 0,
  }) as const;

// The command has two lines, so each text starts with "$ a\nb". A lone carriage return becomes a
// line break, so "10%\r20%\r\n" shows two lines. An exit code appears only for the failure, and
// with `fill` both that and the note on discarded output are left out.
test.each([
  { what: 'a call to come', rest: { ...running, status: 'pending' as const }, text: '$ a\nb' },
  { what: 'a call without output', rest: running, text: '$ a\nb Running' },
  {
    what: 'a failure',
    rest: { resultMetadata: bash(2, 'no\n') },
    text: '$ a\nb… earlier output discarded (20 KB total)no\nExit: 2',
  },
  {
    what: 'a success',
    rest: { resultMetadata: bash(0, '') },
    text: '$ a\nb… earlier output discarded (20 KB total)',
  },
  { what: 'progress in one line', rest: { result: '10%\r20%\r\n' }, text: '$ a\nb10%\n20%\r\n' },
  { what: 'the same in a tab', fill: true, rest: { resultMetadata: bash(2, 'no\n') }, text: '$ a\nbno\n' },
])('the terminal of $what', async ({ rest, text, fill }) => {
  const { container } = await render(<BashTerminal tc={sampleCall('bash', { command: 'a\nb' }, rest)} fill={fill} />);
  expect(container.textContent).toBe(text);
});

test('of a long output, only what is near the view has its colours, and a header only its beginning', async () => {
  // Only the line number is coloured, so the text of each coloured span can be read as a number
  // below.
  const output = Array.from({ length: 8000 }, (_, line) => `\u001b[32m${line}\u001b[0m ${'.'.repeat(40)}\n`).join('');
  const { container } = await showCard(sampleCall('bash', { command: 'a\n'.repeat(5000) }, { result: output }));
  // The command is 10,000 characters long, of which the header may hold fewer than 1000.
  expect(header().element().textContent?.length).toBeLessThan(1000);
  expect(container.textContent).toContain(`7999 ${'.'.repeat(40)}\n`);
  const box = container.querySelector('.overflow-y-auto') as HTMLElement;
  const colored = () => [...box.querySelectorAll('span[style]')].map((span) => Number(span.textContent));
  expect(colored().length).toBeLessThan(1000);
  expect(colored()).not.toContain(4000);
  const middle = [...box.querySelectorAll('[style]')].find(({ textContent }) => textContent?.includes('\n4000 '));
  middle?.scrollIntoView();
  await vi.waitFor(() => expect(colored()).toContain(4000));
});

test('a long output holds still as its reader scrolls up from its end', async () => {
  // Lines have 0 to 59 words, so they wrap to different heights, and a height guessed for a part
  // out of view is likely to be wrong.
  const output = Array.from({ length: 2000 }, (_, line) => `${line} ${'word '.repeat(line % 60)}\n`).join('');
  const { container } = await showCard(sampleCall('bash', { command: 'a' }, { result: output }));
  const box = container.querySelector('.overflow-y-auto') as HTMLElement;
  const drawn = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  box.scrollTop = box.scrollHeight;
  await vi.waitFor(() => expect(box.scrollHeight - box.clientHeight - box.scrollTop).toBeLessThan(1));
  await drawn();
  for (let step = 0; step < 40; step++) {
    const { left, top } = box.getBoundingClientRect();
    const range = document.caretRangeFromPoint(left + 20, top + 20) as Range;
    const { startContainer: text, startOffset } = range;
    // The range is widened to one character, so that it has a rectangle whose position can be
    // compared.
    range.setEnd(text, startOffset + 1);
    const before = range.getBoundingClientRect().top;
    box.scrollBy(0, -100);
    await drawn();
    // Scrolling up by 100 pixels must move that character down by 100, within half a pixel. If its
    // text node has been replaced meanwhile, there is nothing to measure and the step is skipped.
    if (text.isConnected) expect(range.getBoundingClientRect().top - before).toBeCloseTo(100, 0);
  }
});

const questions = [{ question: 'Who?' }, { question: 'When?' }];

// A question without an answer gets a dash. When the call names no questions, the answers are
// joined by commas, and without answers the result is shown.
test.each([
  { args: { questions }, rest: running, text: ' Waiting for answer...' },
  { args: { questions }, answers: ['Ada'], text: 'Who?AdaWhen?—' },
  { args: { questions }, text: 'Who?—When?—' },
  { args: { questions }, rest: { result: null }, text: 'Who?—When?—' },
  { args: {}, answers: ['Ada', 'Now'], text: 'Ada, Now' },
  { args: {}, rest: { result: 'Nobody was there.' }, text: 'Nobody was there.' },
])('questions %j', async ({ args, answers, rest, text }) => {
  const resultMetadata = answers && ({ type: 'ask_user', answers } as const);
  const { container } = await render(<AskUserContent tc={sampleCall('ask_user', args, { resultMetadata, ...rest })} />);
  expect(container.textContent).toBe(text);
});

// The sign does not count. The three cases lie on one line: 400 pixels more take 0.12 seconds
// more.
test.each([
  [100, 0.18],
  [-500, 0.3],
  [900, 0.42],
])('a card moves by %s px in %s s', (distance, seconds) => expect(travelDuration(distance)).toBeCloseTo(seconds));
