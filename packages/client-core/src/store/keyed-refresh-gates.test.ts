/*
 * Checks how the gates pace, merge and skip refreshes, judged by the start times that fake
 * refreshes record. Those refreshes end only when a test advances the clock, so most runs are
 * started without waiting, and the clock is moved afterwards. Ambient requests show the pacing and
 * the freshness, explicit ones show what passes the pace.
 */
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, test } from 'vitest';
import { createSeedGates, KeyedRefreshGates } from './keyed-refresh-gates';

const ambient = { trigger: 'ambient' } as const;

/** Makes refreshes that take a second, and records when each one starts. */
function refreshes(clock: ReturnType<typeof createDrivenClock>) {
  const starts: string[] = [];
  const refresh = (name: string) => () => {
    starts.push(`${name} ${clock.now()}`);
    return new Promise<void>((resolve) => clock.after(1000, resolve));
  };
  return { starts, refresh };
}

test('of all that is asked for during a run, the newest runs after it, at its pace', async () => {
  const clock = createDrivenClock();
  const gates = new KeyedRefreshGates({ clock });
  const { starts, refresh } = refreshes(clock);
  // 'third' overwrites 'second' in the pending slot. The first run ends at 1000, within 2000 ms of
  // its start, so a timer holds 'third' until 2000.
  for (const name of ['first', 'second', 'third']) void gates.run('a', refresh(name), ambient);
  void gates.run('b', refresh('other'), ambient);
  await clock.advanceAsync(10_000);
  expect(starts).toEqual(['first 0', 'other 0', 'third 2000']);
});

test('what the user asks for does not wait for the pace, nor give way to the background', async () => {
  const clock = createDrivenClock();
  const gates = new KeyedRefreshGates({ clock });
  const { starts, refresh } = refreshes(clock);
  void gates.run('a', refresh('first'));
  void gates.run('a', refresh('explicit'));
  // An ambient request can't replace a pending explicit one, so this one is dropped, not run
  // later.
  void gates.run('a', refresh('ambient'), ambient);
  await clock.advanceAsync(10_000);
  expect(starts).toEqual(['first 0', 'explicit 1000']);
});

test('a fetched list stays fresh only while the pushes go on without a break', async () => {
  const clock = createDrivenClock();
  const failures: string[] = [];
  let epoch: number | null = 0;
  const gates = createSeedGates({ clock, tokenSource: () => epoch, onError: (_, key) => failures.push(key) });
  const { starts, refresh } = refreshes(clock);
  const tryAt = async (ms: number, name: string) => {
    // `ms` is a point in time, not a delay, so calls must come in rising order.
    await clock.advanceAsync(ms - clock.now());
    void gates.run('a', refresh(name), ambient);
  };
  await tryAt(0, 'first');
  await tryAt(10_000, 'fresh');
  epoch = 1;
  await tryAt(20_000, 'reconnected');
  epoch = null;
  await tryAt(25_000, 'offline');
  epoch = 1;
  // The offline run ended at 26000 and stored a null token. That differs from 1, so this one runs
  // although the success is recent.
  await tryAt(30_000, 'seeded offline');
  // The last success was at 31000, so its freshness ended at 61000.
  await tryAt(62_000, 'old');
  expect(starts).toEqual(['first 0', 'reconnected 20000', 'offline 25000', 'seeded offline 30000', 'old 62000']);

  // `onError` takes the failure, so this resolves, but no success is stored that could make
  // 'again' look fresh.
  await gates.run('b', () => Promise.reject(new Error('no network')), ambient);
  await clock.advanceAsync(5000);
  void gates.run('b', refresh('again'), ambient);
  expect(failures).toEqual(['b']);
  expect(starts.at(-1)).toMatch(/^again/);
});

test('after a reset nothing is owed', async () => {
  const clock = createDrivenClock();
  const gates = new KeyedRefreshGates({ clock });
  const { starts, refresh } = refreshes(clock);
  void gates.run('a', refresh('first'));
  void gates.run('a', refresh('owed'));
  // The first run still ends at 1000, but its gate has left the map, so its flush starts nothing.
  gates.reset();
  await clock.advanceAsync(10_000);
  expect(starts).toEqual(['first 0']);
  expect(clock.pending).toBe(0);
});

test("a computer's clock that is set back holds nothing up", async () => {
  const clock = createDrivenClock();
  let wall = 3_600_000;
  // The gates measure with `monotonicNow`, which stays as it was. Measured with `now`, 0 would be
  // before 3602000 and 'second' would wait.
  const gates = new KeyedRefreshGates({ clock: { ...clock, now: () => wall } });
  const { starts, refresh } = refreshes(clock);
  void gates.run('a', refresh('first'), ambient);
  await clock.advanceAsync(5000);
  wall = 0;
  void gates.run('a', refresh('second'), ambient);
  expect(starts).toEqual(['first 0', 'second 5000']);
});
