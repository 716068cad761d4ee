/*
 * Checks where `placeDetail` puts a card, with plain numbers, and then when `useHoverDetail` shows
 * and hides one, with a pointer in a browser page. `Row` and `Group` are the smallest users of the
 * two hooks. Timeouts are faked so that the tests can stop one millisecond short of a delay.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { HoverStateContext, useHoverGroupState } from './hover-group';
import { placeDetail, useHoverDetail } from './use-hover-detail';
import '../../../styles/app.css';

const view = { innerWidth: 1000, innerHeight: 600 } as typeof window;

// With a margin and a gap of 8, a row from 700 to 900 leaves no room on the right, as 900 + 8 +
// 300 exceeds 992, so the card starts at 700 - 8 - 300 = 392. A row at 580 would push a card of
// height 100 out of the window, so it moves up to 600 - 100 - 8 = 492.
test.each([
  { name: 'on the right', anchor: { left: 100, right: 300, top: 50 }, card: [300, 100], at: ['right', 308, 50] },
  {
    name: 'on the left for want of room',
    anchor: { left: 700, right: 900, top: 50 },
    card: [300, 100],
    at: ['left', 392, 50],
  },
  {
    name: 'over the anchor when neither side fits',
    anchor: { left: 200, right: 900, top: 50 },
    card: [300, 100],
    at: ['left', 8, 50],
  },
  {
    name: 'above the lower edge',
    anchor: { left: 100, right: 300, top: 580 },
    card: [300, 100],
    at: ['right', 308, 492],
  },
  {
    name: 'from the top when too tall',
    anchor: { left: 100, right: 300, top: 50 },
    card: [300, 900],
    at: ['right', 308, 8],
  },
])('a detail lies $name', ({ anchor, card: [width = 0, height = 0], at }) => {
  const { side, left, top } = placeDetail(anchor, { width, height }, 'right', view);
  expect([side, left, top]).toEqual(at);
});

function Row({ name, suppressed = false }: { name: string; suppressed?: boolean }) {
  const { anchorRef, onMouseEnter, onMouseLeave, popup } = useHoverDetail(`About ${name}`, 100, 200, 300, suppressed);
  return (
    <div role="none" ref={anchorRef} onMouseEnter={onMouseEnter} onMouseLeave={onMouseLeave} className="h-7 w-40">
      {name}
      {popup}
    </div>
  );
}

function Group({ children }: { children: React.ReactNode }) {
  const { hoverState, ...hoverArea } = useHoverGroupState();
  return (
    <div {...hoverArea} className="w-40">
      <HoverStateContext value={hoverState}>{children}</HoverStateContext>
    </div>
  );
}

const shown = () => ['first', 'second'].filter((name) => page.getByText(`About ${name}`).query() !== null);
const rest = async (milliseconds: number) => {
  await vi.advanceTimersByTimeAsync(milliseconds);
  await new Promise(requestAnimationFrame);
};
/**
 * Without an exact match, "first" would also find the card "About first".
 */
const hover = (name: string) => page.getByText(name, { exact: true }).hover();

beforeEach(async () => {
  await userEvent.hover(document.body, { position: { x: 900, y: 5 } });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => void vi.useRealTimers());

test('the first detail of a group waits, its neighbours replace it at once, and the card can be entered', async () => {
  await render(
    <>
      <Group>
        <Row name="first" />
        <Row name="second" />
      </Group>
      <p className="w-40">away</p>
    </>,
  );
  await hover('first');
  await rest(299);
  expect(shown()).toEqual([]);
  await rest(1);
  await expect.poll(shown).toEqual(['first']);
  await hover('second');
  await expect.poll(shown).toEqual(['second']);
  await hover('About second');
  // This outlasts the 120 ms after which a left row hides its card. The card stays because it
  // counts as part of its row.
  await rest(250);
  await expect.poll(shown).toEqual(['second']);

  await hover('away');
  // Long enough for both the card's 120 ms and the group's 200 ms to run out.
  await rest(350);
  expect(shown()).toEqual([]);
  await hover('first');
  await rest(299);
  expect(shown()).toEqual([]); // the delay applies again
});

test('a suppressed detail hides, and stays away', async () => {
  const screen = await render(<Row name="first" />);
  await hover('first');
  await rest(300);
  await expect.poll(shown).toEqual(['first']);
  await screen.rerender(<Row name="first" suppressed />);
  expect(shown()).toEqual([]);
  await screen.rerender(<Row name="first" />);
  // The pointer never left the row, so no new enter event starts the delay of 300 ms.
  await rest(350);
  expect(shown()).toEqual([]);
});
