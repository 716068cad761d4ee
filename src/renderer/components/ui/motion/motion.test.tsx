import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { SendButton } from '../controls/send-button';
import { Dot } from '../dot';
import { AnimatedCollapse } from './animated-collapse';
import { keepPulsesInStep } from './keep-pulses-in-step';
import { useDeferredLoading, useHeldLoading, useShimmerSettle } from './loading';
import { LoadingBlank } from './loading-blank';
import { StaggerIn } from './stagger-in';
import '../../../styles/app.css';

const asksForReducedMotion = (value: 'reduce' | 'no-preference') =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] });
beforeEach(() => {
  return () => asksForReducedMotion('no-preference');
});

test('dots that begin to pulse one after another do so together', async () => {
  onTestFinished(keepPulsesInStep());
  const { rerender } = await render(<Dot pulse />);
  await new Promise((passed) => setTimeout(passed, 100));
  await rerender([<Dot key="first" pulse />, <Dot key="second" pulse />]);
  const phases = () => document.getAnimations().map(({ currentTime }) => currentTime);
  await expect.poll(() => new Set(phases()).size).toBe(1);
  expect(phases()).toHaveLength(2);
});

describe('a fold', () => {
  const onCollapseComplete = vi.fn();
  const content = page.getByText('content');
  const scene = (open: boolean) => (
    <AnimatedCollapse open={open} onCollapseComplete={onCollapseComplete}>
      <p style={{ height: 100 }}>content</p>
    </AnimatedCollapse>
  );
  const heightOf = () => content.element().closest('.grid')?.getBoundingClientRect().height ?? 0;
  beforeEach(() => {
    onCollapseComplete.mockClear();
  });

  test('opens from nothing, and keeps its content until it has closed', async () => {
    const screen = await render(scene(false));
    expect(content.query()).toBeNull();
    await screen.rerender(scene(true));
    expect(heightOf()).toBeLessThan(100);
    await vi.waitFor(() => expect(heightOf()).toBe(100));

    await screen.rerender(scene(false));
    expect(heightOf()).toBeGreaterThan(0);
    await vi.waitFor(() => expect(content.query()).toBeNull());
    expect(onCollapseComplete).toHaveBeenCalledOnce();
  });

  test('that is opened again while it closes keeps its content', async () => {
    const screen = await render(scene(true));
    expect(heightOf()).toBe(100);
    await screen.rerender(scene(false));
    await screen.rerender(scene(true));
    await new Promise((resolve) => setTimeout(resolve, 450));
    expect(heightOf()).toBe(100);
    expect(onCollapseComplete).not.toHaveBeenCalled();
  });

  test('closes at once under reduced motion', async () => {
    await asksForReducedMotion('reduce');
    const screen = await render(scene(true));
    await screen.rerender(scene(false));
    expect(content.query()).toBeNull();
    expect(onCollapseComplete).toHaveBeenCalledOnce();
  });
});

test('cards that come together rise in one after another, or stand there at once', async () => {
  await render(
    [0, 1, 2].map((index) => (
      <StaggerIn key={index} index={index} skip={index === 2}>
        card {index}
      </StaggerIn>
    )),
  );
  const entrances = [0, 1, 2].map((index) =>
    page
      .getByText(`card ${index}`)
      .element()
      .getAnimations()
      .map(({ effect }) => effect?.getTiming().delay),
  );
  expect(entrances).toEqual([[0], [80], []]);
});

test('a spinner that comes late turns all the same', async () => {
  const { container } = await render(
    <>
      <LoadingBlank />
      <SendButton busy onClick={() => {}} />
    </>,
  );
  const names = container.getAnimations({ subtree: true }).map((one) => (one as CSSAnimation).animationName);
  expect(names.toSorted()).toEqual(['appear', 'appear', 'spin', 'spin']);
});

describe('while loading', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    return () => vi.useRealTimers();
  });

  /** Returns each value with the time at which it came, for loading that lasts for `duration`. */
  async function follow<Value>(use: (loading: boolean) => Value, duration: number) {
    const seen: string[] = [];
    const { result, rerender, act } = await renderHook((loading?: boolean) => use(loading ?? true));
    for (let time = 0; time <= 1000; time += 10) {
      if (time === duration) await rerender(false);
      if (!seen.at(-1)?.endsWith(` ${result.current}`)) seen.push(`${time} ${result.current}`);
      await act(() => vi.advanceTimersByTime(10));
    }
    return seen;
  }

  test.each([
    { duration: 140, deferred: ['0 false'], held: ['0 true', '140 false'], shimmer: ['0 '] },
    {
      duration: 200,
      deferred: ['0 false', '150 true', '200 false'],
      held: ['0 true', '450 false'],
      shimmer: ['0 ', '150 shimmer-wave', '200 shimmer-wave shimmer-wave-settling', '450 '],
    },
    {
      duration: 500,
      deferred: ['0 false', '150 true', '500 false'],
      held: ['0 true', '500 false'],
      shimmer: ['0 ', '150 shimmer-wave', '500 shimmer-wave shimmer-wave-settling', '750 '],
    },
  ])('for $duration ms', async ({ duration, deferred, held, shimmer }) => {
    expect(await follow(useDeferredLoading, duration)).toEqual(deferred);
    expect(await follow(useHeldLoading, duration)).toEqual(held);
    expect(await follow(useShimmerSettle, duration)).toEqual(shimmer);
  });

  test('a label dims under reduced motion, and does not settle', async () => {
    await asksForReducedMotion('reduce');
    expect(await follow(useShimmerSettle, 500)).toEqual(['0 ', '150 opacity-40', '500 ']);
  });
});
