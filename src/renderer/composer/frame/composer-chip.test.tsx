import { Terminal } from 'lucide-react';
import { beforeEach, expect, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KeptLayer } from '../../components/ui/kept-layers';
import { ComposerChip } from './composer-chip';
import '../../styles/app.css';

interface Topic {
  about?: string;
  label?: string;
}

/** Renders two chips in a row. A chip without a topic doesn't show. */
const scene = (...topics: [Topic, Topic]) => (
  <div className="flex justify-center">
    {topics.map(({ about, label = about }, index) => (
      <ComposerChip
        // biome-ignore lint/suspicious/noArrayIndexKey: the two places are fixed
        key={index}
        show={about !== undefined}
        contentKey={about}
        icon={Terminal}
        ariaLabel={label ?? 'nothing'}
        onClick={() => {}}
      >
        {label}
      </ComposerChip>
    ))}
  </div>
);

const shownChips = () =>
  [...document.querySelectorAll('button')].map((chip) => {
    const { width, left } = chip.getBoundingClientRect();
    return { label: chip.textContent, width, left, opacity: Number(getComputedStyle(chip).opacity) };
  });
const isAtRest = () => document.getAnimations().length === 0;

/** Returns what was painted of the chips, frame by frame, until chips with these labels are open and nothing moves. */
async function film(labels: string[]) {
  const frames: ReturnType<typeof shownChips>[] = [];
  const openLabels = () => shownChips().map(({ label, width, opacity }) => width > 40 && opacity === 1 && label);
  const isOver = () => isAtRest() && String(openLabels()) === String(labels);
  do {
    await new Promise(requestAnimationFrame);
    await new Promise((resolve) => setTimeout(resolve));
    frames.push(shownChips());
  } while (!isOver());
  return frames;
}

/** Slows all movements down, so that a busy machine shows their beginning, too. */
const slowDown = (playbackRate: number) => cdp().send('Animation.setPlaybackRate', { playbackRate });

beforeEach(() => async () => {
  await cdp().send('Emulation.setEmulatedMedia', { features: [] });
  await slowDown(1);
});

test('a chip comes, takes up something else and goes by way of its icon, and its neighbour makes room', async () => {
  await slowDown(0.4);
  const screen = await render(scene({ about: 'three jobs' }, {}));
  expect(isAtRest()).toBe(true); // a chip that was there from the start isn't animated
  const [alone] = shownChips();

  await screen.rerender(scene({ about: 'three jobs' }, { about: 'in 9:59' }));
  const coming = await film(['three jobs', 'in 9:59']);
  expect(coming[0]?.[1]).toMatchObject({ width: 34, opacity: expect.closeTo(0, 1) });
  expect(coming[0]?.[0]?.left).toBeCloseTo(alone?.left ?? 0, -1);

  await screen.rerender(scene({ about: 'three jobs' }, { about: 'in two days' }));
  const changing = await film(['three jobs', 'in two days']);
  expect(changing[0]?.[1]?.label).toBe('in 9:59');
  const changed = changing.find(([, chip]) => chip?.label === 'in two days');
  expect(changed?.[1]?.width).toBeCloseTo(34, 0);

  await screen.rerender(scene({}, { about: 'in two days' }));
  expect(page.getByText('three jobs').element().closest('[inert]')).not.toBeNull(); // it takes no click
  const leaving = await film(['in two days']);
  const last = leaving.findLast((chips) => chips.length === 2);
  expect(last?.[0]).toMatchObject({ label: 'three jobs', opacity: 0 });
  expect(shownChips()[0]?.left).toBeCloseTo(last?.[1]?.left ?? 0, -1);
});

test.each([50, 600, 900])('a chip that is needed again %i ms after it began to go stays', async (ms) => {
  const screen = await render(scene({ about: '1 job' }, {}));
  await screen.rerender(scene({}, {}));
  await new Promise((resolve) => setTimeout(resolve, ms));
  await screen.rerender(scene({ about: '2 jobs' }, {}));
  await film(['2 jobs']);
  await expect.element(page.getByRole('button', { name: '2 jobs' })).toBeVisible();
});

test('a longer label widens its chip step by step', async () => {
  await slowDown(0.1);
  const screen = await render(scene({ about: 'jobs', label: '9 jobs' }, {}));
  await film(['9 jobs']);
  const [before] = shownChips();
  await screen.rerender(scene({ about: 'jobs', label: '1000000 jobs' }, {}));
  const frames = await film(['1000000 jobs']);
  const widths = frames.map(([chip]) => chip?.width ?? 0);
  expect(widths[0]).toBeLessThan((before?.width ?? 0) + 30);
  expect(widths).toEqual(widths.toSorted((a, b) => a - b));
});

test('under reduced motion everything is where it goes at once', async () => {
  await cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value: 'reduce' }] });
  const screen = await render(scene({}, {}));
  for (const topic of [{ about: '1 job' }, { about: 'else' }, {}]) {
    await screen.rerender(scene(topic, {}));
    await new Promise(requestAnimationFrame);
    expect(shownChips().map(({ label }) => label)).toEqual(topic.about ? [topic.about] : []);
  }
});

test('what changes in a hidden thread has changed when the thread shows', async () => {
  const layer = (isActive: boolean, topic: Topic) => <KeptLayer isActive={isActive}>{scene(topic, {})}</KeptLayer>;
  const screen = await render(layer(false, {}));
  for (const topic of [{ about: '1 job' }, { about: 'else' }, {}]) {
    await screen.rerender(layer(false, topic));
    await new Promise((resolve) => setTimeout(resolve, 50));
    await screen.rerender(layer(true, topic));
    const labels = topic.about ? [topic.about] : [];
    const [first] = await film(labels);
    expect(first?.map(({ label, width, opacity }) => width > 40 && opacity === 1 && label)).toEqual(labels);
  }
});
