import axe from 'axe-core';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { tapEndOf } from '../components/ui/clicks/test-taps';
import { useStore } from '../store/app-store';
import { SessionScope } from '../store/session/session-scope';
import { openTestWindow } from '../store/test-window';
import { TabBar } from './tab-bar';
import '../styles/app.css';

const shown = () => page.getByRole('tab').elements();
const order = () => useStore.getState().tabs.map(({ id }) => id);
const selected = () => order().indexOf(useStore.getState().selectedTabId ?? '');
/** Returns the number of the tab with the focus, from 1. */
const focused = () => Number(document.activeElement?.ariaPosInSet);

/** Shows a bar with this many tabs. The last one is selected. */
async function showTabs(count: number) {
  const { app, setApp } = openTestWindow({ store: useStore, answer: () => ({ tasks: [] }) });
  setApp({ appView: null });
  while (app().tabs.length < count) app().openNewThreadTab();
  const { unmount } = await render(
    <SessionScope>
      <div style={{ width: 640 }} className="h-band flex *:grow">
        <TabBar />
      </div>
    </SessionScope>,
  );
  onTestFinished(unmount);
}

test('keys reach every one of forty tabs, and close them', async () => {
  await showTabs(40);
  expect(shown().length).toBeLessThan(14);
  expect((await axe.run('[role=tablist]')).violations).toEqual([]);
  await userEvent.keyboard('{Control>}{Tab}{/Control}');
  expect(selected()).toBe(0);
  await expect.element(page.getByRole('tab', { selected: true })).toBeVisible();

  page.getByRole('tab', { selected: true }).element().focus();
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}');
  expect([focused(), selected()]).toEqual([39, 0]);
  const [next] = order().slice(39);
  await userEvent.keyboard('{Delete}');
  expect([focused(), order().length, order()[38]]).toEqual([39, 39, next]);
  await userEvent.keyboard('{Enter}');
  expect(selected()).toBe(38);
  await userEvent.keyboard('{Home}{ArrowRight}{Delete}{Delete}');
  expect([focused(), selected(), order().length]).toEqual([2, 36, 37]);
});

test('the next button is under the pointer of whoever closes tabs by theirs', async () => {
  await showTabs(12);
  for (const place of [3, -1]) {
    const tab = shown().at(place) as Element;
    await userEvent.hover(tab, { position: { x: 8, y: 8 } });
    const { right } = tab.getBoundingClientRect();
    const cover = document.elementFromPoint(right - 12, 20)?.closest('button[aria-hidden]')?.parentElement as Element;
    const title = tab.querySelector('.faded-line')?.getBoundingClientRect().right;
    expect(title).toBeLessThanOrEqual(cover.getBoundingClientRect().left + cover.clientLeft + cover.clientWidth);
    for (let count = order().length; order().length > count - 4; ) {
      const left = order().length;
      const button = document.elementFromPoint(right - 12, 20)?.closest('button[aria-hidden]');
      await userEvent.click(button as Element);
      expect(order().length).toBe(left - 1);
    }
    await userEvent.hover(document.body, { position: { x: 8, y: 200 } });
  }
});

test('a double click opens a tab where there is none, and not where its first half has closed one', async () => {
  await showTabs(2);
  await userEvent.dblClick(page.getByRole('tab').first());
  expect([selected(), order().length]).toEqual([0, 2]);
  const { right } = page.getByRole('tab').last().element().getBoundingClientRect();
  await userEvent.dblClick(document.body, { position: { x: right - 14, y: 20 } });
  expect(order().length).toBe(1);
  await userEvent.dblClick(document.body, { position: { x: 400, y: 20 } });
  expect([selected(), order().length]).toEqual([1, 2]);
});

test('a tap at the end of a tab selects it, and closes the one in view', async () => {
  await showTabs(3);
  for (const left of [3, 2]) {
    await tapEndOf(shown()[0] as Element);
    await expect.poll(() => [selected(), order().length]).toEqual([0, left]);
  }
});
