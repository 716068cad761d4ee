/*
 * Tests the list card in a real browser, since focus, media queries, computed styles and measured
 * heights decide the results. The helpers build a card with a chosen number of rows and find its
 * header and last row again. Rerendering the same card with more rows stands for answers that
 * arrive while it is open.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { COLLAPSIBLE_TOGGLE_EVENT } from '../../components/ui/motion/collapsible-toggle';
import { connectorCall } from '../sample-calls';
import { ConnectorListCard } from './connector-card';
import '../../styles/app.css';

const [done, running] = (['completed', 'running'] as const).map((status) =>
  connectorCall({ tool: 'mcp_github_list_pull_requests', status }),
);
// Destructuring an array may give undefined as far as the types know; this check narrows both
// calls for the code below.
if (!done || !running) throw new Error('There are no calls.');

const rowsTo = (count: number) =>
  Array.from({ length: count }, (_, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: rows never move
    <p key={index} style={{ height: 40 }}>
      <a href="https://example.com/">row {index}</a>
    </p>
  ));

const card = (count: number, tcs = [done], collapsed = false) => (
  <ConnectorListCard
    tcs={tcs}
    collapsed={collapsed}
    icon={null}
    header="PRs"
    loadingLabel="Querying…"
    errorFallback="Failed."
    emptyMessage="None."
    rows={rowsTo(count)}
  />
);

const header = () => page.getByRole('button');
const lastRow = (count: number) => page.getByText(`row ${count - 1}`, { exact: true });

/** Returns how far the card reaches below its last row. */
function roomBelow(count: number) {
  // A missing element gives NaN, which fails both comparisons below instead of passing as a height
  // of 0.
  const bottomOf = (element: Element | null) => element?.getBoundingClientRect().bottom ?? Number.NaN;
  const row = lastRow(count).element();
  return bottomOf(row.closest('.rounded-card')) - bottomOf(row.closest('p'));
}

test.each([
  { motion: 'reduce', named: 'at once' },
  { motion: 'no-preference', named: 'on its way' },
])('a card opens $named, and cuts off no row that arrives meanwhile or later', async ({ motion }) => {
  const ask = (value: string) =>
    cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] });
  await ask(motion);
  // The emulated setting belongs to the page and would outlast this test, so it is put back even
  // after a failure.
  onTestFinished(() => ask('no-preference').then());
  const { rerender } = await render(card(1, [done, running], true));
  const toggled = vi.fn();
  // Listening at the document also proves that the event bubbles up from the header.
  document.addEventListener(COLLAPSIBLE_TOGGLE_EVENT, toggled);
  onTestFinished(() => document.removeEventListener(COLLAPSIBLE_TOGGLE_EVENT, toggled));
  await header().click();
  expect(toggled.mock.lastCall?.[0].target).toBe(header().element());

  await rerender(card(4, [done, running], true));
  await vi.waitFor(() => expect(roomBelow(4)).toBeGreaterThan(30)); // the loading row
  // Five rows of 40 px make 200, less than the 280 at which the list begins to scroll, so the last
  // row's distance to the card's edge can be measured. With both calls done, the loading row has
  // to go and leave 7 px.
  await rerender(card(5, [done, done], true));
  await vi.waitFor(() => expect(roomBelow(5)).toBe(7));
});

test('Tab goes from header to header, past links that come later, too', async () => {
  const scene = (count: number) => (
    <>
      {card(1)}
      {card(count)}
      <button type="button">after</button>
    </>
  );
  const { rerender } = await render(scene(1));
  await rerender(scene(3));
  // The observer runs after the rerender, so the new link is awaited. Only the second card has a
  // "row 2".
  await vi.waitFor(() => expect(lastRow(3).element()).toHaveAttribute('tabindex', '-1'));
  const reached: unknown[] = [];
  // Three steps suffice for two headers and the button; a link that still took Tab would push
  // "after" out of the list.
  for (let step = 0; step < 3; step++) {
    await userEvent.keyboard('{Tab}');
    reached.push(document.activeElement?.textContent);
  }
  expect(reached).toEqual(['PRs', 'PRs', 'after']);
});

test('a ring tells where the keys go, but only for who came there by keys', async () => {
  await render(card(1));
  const ring = () => getComputedStyle(lastRow(1).element().closest('.rounded-card') as Element, '::after').display;
  await userEvent.keyboard('{Tab}');
  expect(ring()).toBe('block');
  await page.getByRole('paragraph').click({ position: { x: 200, y: 10 } }); // beside the link
  // The click put the focus on the scroll box, which has a tabindex of -1. A key pressed now must
  // not bring up the ring.
  await userEvent.keyboard('{PageDown}');
  expect(document.activeElement).toHaveAttribute('tabindex', '-1');
  expect(ring()).toBe('none');
});

test('the mark of a service lights up with its header, also when the call has failed', async () => {
  const failed = connectorCall({ tool: 'mcp_github_list_pull_requests', isError: true });
  await render(
    <ConnectorListCard
      tcs={[failed]}
      collapsed
      icon={<i data-testid="mark" />}
      header="PRs"
      loadingLabel="Querying…"
      errorFallback="Failed."
      emptyMessage="None."
      rows={[]}
    />,
  );
  const colorOf = (element: Element) => getComputedStyle(element).color;
  await header().hover();
  const mark = page.getByTestId('mark').element();
  // Waiting allows for a colour that changes gradually.
  await vi.waitFor(() => expect(colorOf(mark)).toBe(colorOf(page.getByText('PRs').element())));
});
