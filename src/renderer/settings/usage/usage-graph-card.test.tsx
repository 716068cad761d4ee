import type { GatewayCall } from '@vorn/client-core/store/test-store';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { reachability } from '../../store/gateway/reachability';
import { openTestWindow } from '../../store/test-window';
import { UsageGraphCard } from './usage-graph-card';
import '../../styles/app.css';

interface Asked {
  /** The last part of the path. */
  kind: string;
  start: string;
  end: string;
  tier: string;
}

const asked = ({ path }: GatewayCall) => {
  const url = new URL(path, 'http://gateway');
  return { kind: url.pathname.split('/').at(-1), ...Object.fromEntries(url.searchParams) } as unknown as Asked;
};

const used = (periodStart: string, usage_pct: number) => ({ points: [{ period_start: periodStart, usage_pct }] });

const model = (model_id: string, output_pct: number) => ({
  model_id,
  output_pct,
  input_tokens: 0,
  output_tokens: 1,
  cache_read_tokens: 0,
  cache_write_tokens: 0,
});

/** Opens the card on June 10th at noon, UTC. */
async function open(answer: (call: Asked) => unknown) {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: new Date('2026-06-10T12:00Z') });
  onTestFinished(() => void vi.useRealTimers());
  const { calls, setDomain } = openTestWindow({ store: useStore, answer: (call) => answer(asked(call)) });
  setDomain({ timezone: 'UTC' });
  const { unmount } = await render(<UsageGraphCard />);
  onTestFinished(unmount); // before the session ends
  return { asked: () => calls.map(asked).filter(({ kind }) => kind === 'graph' || kind === 'breakdown') };
}

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('of five steps back, the last one shows, whichever answer comes last', async () => {
  const answers: (() => void)[] = [];
  await open(({ kind, start }) => {
    if (kind !== 'graph') return { models: [] };
    return new Promise((resolve) => answers.push(() => resolve(used(start, 6))));
  });
  for (let step = 0; step < 5; step++) await button('Previous period').click();
  await expect.poll(() => answers.length).toBe(6);
  for (const answer of answers.reverse()) answer();
  await expect.element(button('Jan 1, 6.0%')).toBeVisible();
  await expect.element(page.getByRole('status')).toHaveTextContent('Jan 1 – Feb 1');
});

test('a picked bar tells its models, until it or something else is clicked, and time passes it by', async () => {
  const { asked } = await open(({ kind, start, end }) => {
    if (kind === 'graph') return used('2026-06-04T00:00:00Z', 5);
    const isDay = Date.parse(end) - Date.parse(start) === 86_400_000;
    return { models: [model('swift', 0.7), model('steady', isDay ? 4.3 : 46.4)] };
  });
  const models = () => page.getByText('Model', { exact: true }).element().parentElement?.parentElement?.textContent;
  const month = 'ModelUsagesteady46%';
  const day = 'ModelUsagesteady4.3%swift0.7%';
  const bar = button('Jun 4, 5.0%');

  await bar.click();
  await expect.poll(models).toBe(day);
  expect(asked().at(-1)).toMatchObject({ start: '2026-06-04T00:00:00.000Z', end: '2026-06-05T00:00:00.000Z' });
  const before = asked();
  vi.advanceTimersByTime(3 * 3_600_000);
  await button('Jun 3, 0.0%').hover();
  await expect.element(bar).toHaveAttribute('aria-pressed', 'true');
  expect(asked()).toEqual(before);

  await bar.click();
  await expect.poll(models).toBe(month);
  await bar.click();
  await expect.poll(models).toBe(day);
  await page.getByText('Model', { exact: true }).click();
  await expect.poll(models).toBe(month);
});

test('keys go from bar to bar, and pick one', async () => {
  await open(({ kind, start }) => (kind === 'graph' ? used(start, 3) : { models: [] }));
  await expect.element(button('Jun 1, 3.0%')).toBeVisible();
  await button('Interval Daily').click();
  await button('Hourly').click();
  await expect.element(button('00:00 UTC, 3.0%')).toBeVisible();
  await userEvent.tab();
  await expect.element(button('00:00 UTC, 3.0%')).toHaveFocus();
  await userEvent.keyboard('{End}{ArrowLeft}');
  await expect.element(button('22:00 UTC, 0.0%')).toHaveFocus();
  await userEvent.keyboard('{Home}{Enter}');
  await expect.element(button('00:00 UTC, 3.0%')).toHaveAttribute('aria-pressed', 'true');
});

test.each([
  ['the next period', 'May 1', () => button('Previous period').click()],
  [
    'the end of the outage',
    'Jun 1',
    async () => {
      reachability.noteOutage();
      reachability.tellOfAnswer();
    },
  ],
])('what could not be loaded says so, and comes with %s', async (_, day, act) => {
  vi.spyOn(console, 'error').mockReturnValue();
  let isDown = true;
  await open(({ kind, start }) => {
    if (isDown) throw new Error('no answer');
    return kind === 'graph' ? used(start, 3) : { models: [model('steady', 0.4)] };
  });
  await expect.element(page.getByText("Couldn't load usage data")).toBeVisible();
  await expect.element(page.getByText("Couldn't load model usage")).toBeVisible();
  isDown = false;
  await act();
  await expect.element(button(`${day}, 3.0%`)).toBeVisible();
  await expect.element(page.getByText('No models above 1% in this period')).toBeVisible();
});
