import type { VDevice } from '@vorn/gateway-api/devices';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { passTime, SETTLE_MS } from '../../../keys/settled';
import { type DeviceCircleItem, rosterCircleItems } from './circle-items';
import { DeviceCircles } from './device-circles';
import '../../../styles/app.css';

const device = (name: string, more: Partial<DeviceCircleItem> = {}): DeviceCircleItem => ({
  id: `row-${name}`,
  deviceId: name,
  kind: 'laptop',
  title: name,
  status: 'online',
  ...more,
});
const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((name) => device(name)) as [
  DeviceCircleItem,
  DeviceCircleItem,
  DeviceCircleItem,
  DeviceCircleItem,
];
const here = { id: 'here', kind: 'desktop', title: 'here', status: 'online' } as const;

const scene = (props: Parameters<typeof DeviceCircles>[0]) => (
  <div className="p-20">
    <DeviceCircles {...props} />
  </div>
);
/** Returns the names of the orbs that screen readers can find, in order. */
const shown = () =>
  [...document.querySelectorAll('[role=group] [aria-label]:not([aria-hidden=true])')].map((orb) => orb.ariaLabel);

test.each([
  {
    props: { devices: [a, b, c], currentDevice: here },
    orbs: ['here · online', 'a · online', 'b · online', 'c · online'],
  },
  {
    props: { devices: [a, b], currentDevice: here, max: 2 },
    orbs: ['here · online', 'a · online', 'Show 1 more device'],
  },
  { props: { devices: [a, b, c, d], max: 2 }, orbs: ['a · online', 'b · online', 'Show 2 more devices'] },
  { props: { devices: [a], connectionUnknown: true }, orbs: ['a · status unavailable'] },
  {
    props: {
      devices: [a, device('phone', { toolless: true }), c],
      onDeviceClick: () => {},
      activeDeviceIds: new Set(['c']),
    },
    orbs: ['Continue on a', 'Tools unavailable on phone', 'Running on c'],
  },
  { props: { devices: [] }, orbs: [] },
])('shows $orbs', async ({ props, orbs }) => {
  await render(scene(props));
  expect(shown()).toEqual(orbs);
});

test('fans out under the pointer, names the orb there once all have settled, and folds behind it', async () => {
  const screen = await render(scene({ devices: [a, b, c, d], max: 1 }));
  const badge = document.querySelector('[role=group]')?.lastElementChild as HTMLElement;
  const placesOfBadge: string[] = [];
  const tooltips = new MutationObserver(() => {
    if (document.querySelector('[role=tooltip]')) placesOfBadge.push(badge.style.marginLeft);
  });
  tooltips.observe(document.body, { childList: true, subtree: true });
  await page.getByRole('button').hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent(/online/);
  tooltips.disconnect();
  expect(new Set(placesOfBadge)).toEqual(new Set(['-28px'])); // its place once the animation has ended
  expect(shown()).toEqual(['a · online', 'b · online', 'c · online', 'd · online']);

  // The devices change meanwhile: no orb moves, but all show the current state.
  await screen.rerender(scene({ devices: [{ ...d, status: 'offline' }, a, c], max: 1 }));
  expect(shown()).toEqual(['a · online', 'b · online', 'c · online', 'd · offline']);
  await userEvent.hover(document.documentElement, { position: { x: 5, y: 5 } });
  await vi.waitFor(() => expect(shown()).toEqual(['d · offline', 'Show 2 more devices']));
});

/** Takes as long as people need to see where the orbs are. */
const look = () => new Promise((seen) => setTimeout(seen, 400));

test('stays open under the pointer that chose a device', async () => {
  const choose = vi.fn();
  await render(scene({ devices: [a, b, c], max: 1, onDeviceClick: choose }));
  await page.getByRole('button', { name: 'Show 2 more devices' }).hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('Continue on b');
  const discs = [...document.querySelectorAll('[data-tooltip-anchor]')];
  const looksChosen = () => discs.map((disc) => getComputedStyle(disc).backgroundImage !== 'none');
  await vi.waitFor(() => expect(looksChosen()).toEqual([false, true, false]));
  const badge = document.querySelector('[role=group]')?.lastElementChild as HTMLElement;
  const returned = vi.fn();
  new MutationObserver(returned).observe(badge, { attributeFilter: ['aria-hidden'] });
  await look();
  await page.getByRole('button', { name: 'Continue on c' }).click();
  await new Promise(requestAnimationFrame);
  expect(choose).toHaveBeenCalledExactlyOnceWith('c', 'c');
  expect(returned).not.toHaveBeenCalled();
  await userEvent.hover(document.documentElement, { position: { x: 5, y: 5 } });
});

test('takes a click from somebody who has gone to an orb at once, and looks at it', async () => {
  const choose = vi.fn();
  const devices = ['a', 'b', 'c', 'd', 'e', 'f'].map((name) => device(name));
  await render(scene({ devices, max: 1, onDeviceClick: choose }));
  const badge = page.getByRole('button', { name: 'Show 5 more devices' });
  const disc = badge.element();
  await badge.hover();
  await expect.poll(() => disc.ariaHidden, { interval: 10 }).toBe('true');
  await new Promise((resolve) => setTimeout(resolve, 310)); // the orbs come to rest
  passTime(SETTLE_MS);
  await page.getByRole('button', { name: 'Continue on e' }).click();
  expect(choose).toHaveBeenCalledExactlyOnceWith('e', 'e');
});

test('takes one click, and only once people can have seen the orb in its place', async () => {
  const choose = vi.fn();
  await render(
    <div className="flex justify-end p-20">
      <DeviceCircles devices={[a, b, c]} max={2} onDeviceClick={choose} />
    </div>,
  );
  const badge = page.getByRole('button', { name: 'Show 1 more device' });
  const { x, y } = badge.element().getBoundingClientRect();
  const there = (by = 0) => ({ position: { x: x + 14 + by, y: y + 14 } });
  await userEvent.hover(document.documentElement, there());
  const orb = page.getByRole('button', { name: 'Continue on c' });
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('Continue on c');
  expect(document.elementFromPoint(x + 14, y + 14)?.closest('[role=button]')).toBe(orb.element());
  passTime(-60_000); // as if the orb were new, however busy the machine
  await userEvent.click(document.documentElement, there()); // meant for the badge
  expect(choose).not.toHaveBeenCalled();
  passTime(120_000);
  await userEvent.dblClick(document.documentElement, there(2));
  expect(choose).toHaveBeenCalledExactlyOnceWith('c', 'c');
  await userEvent.hover(document.documentElement, { position: { x: 5, y: 5 } });
});

test('takes no click that was meant for the device which stood there before another came online', async () => {
  const choose = vi.fn();
  const screen = await render(scene({ devices: [a, b], onDeviceClick: choose }));
  passTime(60_000);
  await screen.rerender(scene({ devices: [a, c, b], onDeviceClick: choose }));
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  passTime(-30_000); // too soon for the new places, but not for the orbs
  await page.getByRole('button', { name: 'Continue on a' }).click();
  expect(choose).not.toHaveBeenCalled();
  passTime(60_000);
  await page.getByRole('button', { name: 'Continue on a' }).click();
  expect(choose).toHaveBeenCalledExactlyOnceWith('a', 'a');
  await userEvent.hover(document.documentElement, { position: { x: 5, y: 5 } });
});

/** Whether no other orb covers the edge of the one that has the focus, and with it the ring. */
const isWhole = () => {
  const { left, top, height } = (document.activeElement as Element).getBoundingClientRect();
  return document.activeElement?.contains(document.elementFromPoint(left + 2, top + height / 2));
};

test('opens and chooses by keys', async () => {
  const choose = vi.fn();
  await render(scene({ devices: [a, b, c], max: 1, onDeviceClick: choose }));
  await userEvent.keyboard('{Tab}{Tab}');
  expect(isWhole()).toBe(true);
  await userEvent.keyboard('{Enter}');
  expect(document.activeElement).toHaveAccessibleName('Continue on b');
  await expect.poll(isWhole).toBe(true);
  await userEvent.keyboard('{Tab}{Enter>3/}');
  expect(choose.mock.calls).toEqual([['c', 'c']]);
  await userEvent.keyboard('{Tab}');
  await vi.waitFor(() => expect(shown()).toEqual(['Continue on a', 'Show 2 more devices']));
});

test('lets a device that comes into view take the place of the badge', async () => {
  const screen = await render(scene({ devices: [a, b, c], max: 2 }));
  await screen.rerender(scene({ devices: [b, c], max: 2 }));
  const badge = document.querySelector('[role=group]')?.lastElementChild;
  expect(badge).toHaveTextContent('+1');
  const orb = page.getByRole('img', { name: 'c · online' }).element();
  expect(Number(getComputedStyle(orb).opacity)).toBeLessThan(1);
  await vi.waitFor(() => expect(badge?.isConnected).toBe(false));
  await vi.waitFor(() => expect(getComputedStyle(orb).opacity).toBe('1'));
});

test('lists who could go on with a thread', () => {
  const record = (deviceId: string, more: Partial<VDevice> = {}) =>
    ({ deviceId, isOnline: false, isWorker: false, friendlyName: null, hostname: null, os: null, ...more }) as VDevice;
  const devices = [
    record('here', { isOnline: true }),
    record('12345678-and-more', { isOnline: true }),
    record('away'),
    record('joined', { hostname: 'skerry' }),
    record('worker', { isWorker: true, friendlyName: 'Worker', hostname: 'w1' }),
  ];
  const items = rosterCircleItems(devices, 'here', 'row', new Set(['joined']));
  expect(items.map(({ id, title, status }) => `${id}: ${title}, ${status}`)).toEqual([
    'row-worker: Worker, idle',
    'row-joined: skerry, offline',
    'row-12345678-and-more: 12345678, online',
  ]);
});
