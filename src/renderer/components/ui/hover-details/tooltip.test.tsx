/*
 * Drives `Tooltip` with a pointer in a browser page and looks for its card by the `tooltip` role.
 * Most cases render `scene`, whose second text gives the pointer a place off the anchor, so that a
 * test can end one visit and begin another. The stylesheet is loaded because the cases on edges,
 * long words and wrapped lines measure real layout.
 */
import { X } from 'lucide-react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { IconButton } from '../controls/icon-button';
import { Modal } from '../dialogs/modal';
import { Tooltip } from './tooltip';
import '../../../styles/app.css';

const away = page.getByText('away');
const anchor = page.getByText('anchor');
const isShown = () => document.querySelector('[role=tooltip]') !== null;

const scene = (props: Partial<Parameters<typeof Tooltip>[0]> = {}) => (
  <div className="grid justify-items-start gap-40 p-40">
    <Tooltip message="Tip" {...props}>
      <span>anchor</span>
    </Tooltip>
    <span>away</span>
  </div>
);

// A card opens only when the pointer enters an anchor, so each test first takes the pointer back
// to the body.
beforeEach(() => userEvent.hover(document.body));

test('shows while the pointer rests on the anchor, until it is pressed', async () => {
  await render(scene({ hotkey: '⏎' }));
  await anchor.hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('Tip⏎');
  // The description leaves out the "⏎" that the card shows, because the key chip is hidden from
  // assistive technology.
  expect(anchor.element().parentElement).toHaveAccessibleDescription('Tip');
  await userEvent.click(anchor);
  expect(isShown()).toBe(false);
  // The press has spent this visit, so the pointer must leave and come in again before a card can
  // open.
  await away.hover();
  await anchor.hover();
  await expect.poll(isShown).toBe(true);
  await away.hover();
  await expect.poll(isShown).toBe(false);
});

test('waits for its delay, and forgets a pointer that left before', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const pass = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    // Only the timeouts are faked. A real animation frame gives the page time to draw what they
    // changed.
    await new Promise(requestAnimationFrame);
  };
  await render(scene({ delay: 200 }));
  await anchor.hover();
  await pass(199);
  await away.hover();
  // The first visit ended after 199 of its 200 ms. Leaving unmounts the part that holds the timer,
  // so these further 200 ms open nothing, and the second visit has to wait its full time.
  await pass(200);
  expect(isShown()).toBe(false);
  await anchor.hover();
  await pass(199);
  expect(isShown()).toBe(false);
  await pass(1);
  await expect.poll(isShown).toBe(true);
});

// Each case starts disabled with the pointer already on the anchor, then renders the steps in
// turn. In the last case the middle step disables the tooltip again, which spends the visit, so
// enabling it once more shows nothing even with `openOnEnable`.
test.each([
  { name: 'enabled under the pointer', openOnEnable: false, steps: [false], shown: false },
  { name: 'enabled under the pointer, to open then', openOnEnable: true, steps: [false], shown: true },
  { name: 'disabled while open, and enabled', openOnEnable: true, steps: [false, true, false], shown: false },
])('$name: shown is $shown', async ({ openOnEnable, steps, shown }) => {
  const screen = await render(scene({ disabled: true, openOnEnable }));
  await anchor.hover();
  expect(isShown()).toBe(false);
  for (const disabled of steps) await screen.rerender(scene({ disabled, openOnEnable }));
  await expect.poll(isShown).toBe(shown);
  await away.hover();
  await anchor.hover();
  await expect.poll(isShown).toBe(true);
});

test('belongs to its anchor alone, not to a dialog that the anchor opened', async () => {
  await render(
    <Tooltip message="Tip">
      anchor
      <Modal onClose={() => {}}>dialog</Modal>
    </Tooltip>,
  );
  // React passes the pointer event on to the tooltip as the dialog's parent component, but the
  // dialog isn't inside the anchor in the document, so no visit begins.
  await page.getByText('dialog').hover();
  expect(isShown()).toBe(false);
});

test('tells the control of its shortcut, also while it is closed', async () => {
  const labelled = (hotkey?: string) => (
    <Tooltip message="New tab" hotkey={hotkey}>
      <IconButton icon={X} aria-label="New tab" />
    </Tooltip>
  );
  const { rerender } = await render(labelled('Ctrl+T'));
  await expect.element(page.getByRole('button')).toHaveAttribute('aria-keyshortcuts', 'Control+T');
  // Without a hotkey the anchor has no ref any more, and the cleanup of the old one removes the
  // attribute.
  await rerender(labelled());
  await expect.element(page.getByRole('button')).not.toHaveAttribute('aria-keyshortcuts');
});

test('names a disabled button, which ignores clicks', async () => {
  const act = vi.fn();
  await render(
    <Tooltip message="Nothing to close" placement="below">
      <IconButton icon={X} aria-label="Close" disabled onClick={act} />
    </Tooltip>,
  );
  const box = page.getByRole('button').element().getBoundingClientRect();
  // The topmost element at a point within the disabled button is the tooltip's own span. It
  // therefore gets the pointer in the button's place, and the card can still open.
  expect(document.elementFromPoint(box.x + 14, box.y + 14)?.className).toBe('inline-flex');
  await userEvent.hover(page.getByRole('button').element().parentElement as Element);
  await expect.poll(isShown).toBe(true);
  await userEvent.click(page.getByRole('button').element().parentElement as Element);
  expect(act).not.toHaveBeenCalled();
});

test('keeps off the window’s edges', async () => {
  await page.viewport(400, 400);
  await render(
    <div className="flex justify-end">
      <Tooltip message="Wider than what it belongs to">
        <span>anchor</span>
      </Tooltip>
    </div>,
  );
  await anchor.hover();
  await vi.waitFor(() => {
    const { right, top } = page.getByRole('tooltip').element().getBoundingClientRect();
    // The window is 400 px wide and the card keeps 8 px from its edge, which leaves 392.
    expect(right).toBeCloseTo(392, 0);
    expect(top).toBeGreaterThan(anchor.element().getBoundingClientRect().bottom); // there is no room above
  });
});

test('breaks a word that is longer than the card', async () => {
  await render(scene({ message: 'long'.repeat(30) }));
  await anchor.hover();
  const card = page.getByRole('tooltip').element();
  // The 120 letters offer no place to break, so equal widths show that the card wraps them anyway
  // instead of overflowing.
  expect(card.scrollWidth).toBe(card.clientWidth);
});

test('attaches to the line of a wrapped phrase that the pointer came in on', async () => {
  await render(
    <p className="w-50 pt-20">
      Some words before
      <Tooltip message="Tip" inline>
        <span>anchor that goes on in the next line</span>
      </Tooltip>
    </p>,
  );
  const phrase = anchor.element();
  const [first, second] = phrase.getClientRects();
  if (!first || !second) throw new Error('The phrase did not wrap.');
  // The position counts from the top left of the whole phrase, so the distance between the two
  // lines plus 5 px lands in the second one.
  await userEvent.hover(phrase, { position: { x: 5, y: second.top - first.top + 5 } });
  await vi.waitFor(() => {
    const { left, right, bottom } = page.getByRole('tooltip').element().getBoundingClientRect();
    // The card ends 4 px, the default gap, above the second line and is centred on that line, not
    // on the box around both.
    expect(bottom).toBeCloseTo(second.top - 4, 0);
    expect((left + right) / 2).toBeCloseTo((second.left + second.right) / 2, 0);
  });
});
