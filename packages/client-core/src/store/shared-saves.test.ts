/*
 * Lets several devices save one feedback record over a slow or failing network, and checks what is
 * stored in the end. `share` holds the record in place of the service, and `openDevice` returns a
 * saver with its own memory and its own queue, so that two devices meet only in the record. Reads
 * copy it, writes replace its parts after a delay, and the driven clock settles who comes last.
 */
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, test } from 'vitest';
import { joinTexts } from '../text/join-texts';
import { createSharedSaves } from './shared-saves';
import { takeTurnsByName } from './take-turns';

interface Feedback {
  /**
   * An interface has no implicit index signature, and without one it wouldn't satisfy `Parts`.
   */
  [part: string]: string | number;
  rating: number;
  comment: string;
}

interface Network {
  /** How long each request takes to get there. */
  ms?: number;
  /** How much later the first answers to readings come, or how they fail. */
  answers?: (number | Error)[];
  /** How much later the first change is carried out. */
  delay?: number;
  /** When that change is given up. */
  patience?: number;
}

/** A record that several devices save. */
function share(stored: Feedback) {
  const clock = createDrivenClock();
  const after = (ms: number) => new Promise<void>((resolve) => void clock.after(ms, resolve));
  const record = { ...stored };
  const openDevice = () => {
    const saveShared = createSharedSaves({ clock, inOneWindow: takeTurnsByName(), onHttpError() {} });
    return (patch: Partial<Feedback>, { ms = 100, answers = [], delay = 0, patience }: Network = {}) => {
      // The first write uses this up, so a later repair by the same save isn't delayed.
      const delays = [delay];
      return saveShared<Feedback>('feedback', {
        async read() {
          await after(ms);
          // Copied before the extra wait: a late answer is thus an outdated one.
          const answer = { ...record };
          const later = answers.shift() ?? 0;
          if (later instanceof Error) throw later;
          await after(later);
          return answer;
        },
        edit: ({ comment }) => ({
          ...patch,
          ...(patch.comment !== undefined && { comment: joinTexts(patch.comment, comment, [stored.comment]) }),
        }),
        async write(_, whole) {
          const later = delays.shift() ?? 0;
          // Already under way when the patience runs out, so the caller can see a failure and the
          // record still changes afterwards.
          const carriedOut = after(ms + later).then(() => Object.assign(record, whole));
          if (!later || !patience) return carriedOut;
          await after(patience);
          throw new TypeError('Failed to fetch');
        },
      });
    };
  };
  return { clock, record, openDevice };
}

test.each<[string, Partial<Feedback>, Partial<Feedback>, Partial<Feedback>]>([
  ['a rating and a comment', { rating: 1 }, { comment: 'Good' }, { rating: 1, comment: 'Good' }],
  ['two lines', { comment: 'Kind' }, { comment: 'Short' }, { comment: 'Short\nKind' }],
  ['two ratings', { rating: 1 }, { rating: -1 }, { rating: -1 }],
])(
  '%s that two devices save at the same moment are both there, unless they exclude each other',
  async (_, a, b, all) => {
    // Both read the empty record, at 100 and 150 ms, and write at 200 and 300, so the second write
    // replaces the first. The first device looks again 2 s after its own write and restores what
    // has gone. Of two ratings it finds a new one, not the old 0, and leaves it.
    const { clock, record, openDevice } = share({ rating: 0, comment: '' });
    const saves = [openDevice()(a), openDevice()(b, { ms: 150 })];
    await clock.advanceAsync(10_000);
    await Promise.all(saves);
    expect(record).toMatchObject(all);
  },
);

test('a device that is told late what is stored does not write over what another one has saved meanwhile', async () => {
  const { clock, record, openDevice } = share({ rating: 0, comment: '' });
  // Two answers take 13.1 s each, too long to count as fresh. The third reading, begun at 26.2 s,
  // finds the `Kind` written at 20.2 s.
  void openDevice()({ comment: 'Short' }, { answers: [13_000, 13_000] });
  await clock.advanceAsync(20_000);
  void openDevice()({ comment: 'Kind' });
  await clock.advanceAsync(60_000);
  expect(record.comment).toBe('Kind\nShort');
});

test('what was written over is written again, also if the service could not be asked at first', async () => {
  const { clock, record, openDevice } = share({ rating: 0, comment: '' });
  const failures = Array.from({ length: 15 }, () => new TypeError('Failed to fetch')); // for half a minute
  void openDevice()({ comment: 'Kind' }, { answers: [0, ...failures] });
  void openDevice()({ comment: 'Short' }, { ms: 150 });
  await clock.advanceAsync(60_000);
  expect(record.comment.split('\n').sort()).toEqual(['Kind', 'Short']);
});

test.each<[string, Network]>([
  ['late', { delay: 15_000 }],
  ['late, after it was given up,', { delay: 15_000, patience: 5000 }],
])(
  'a save that is carried out %s lasts, and takes nothing from what others have written or taken out meanwhile',
  async (_, how) => {
    const { clock, record, openDevice } = share({ rating: 0, comment: 'One\nTwo\nThree' });
    // Lands at 15.2 s, over what the other device wrote at 3.2 s. Until then this device keeps
    // reading, and so knows what to restore. The save that is given up rejects, hence the `catch`.
    openDevice()({ rating: 1, comment: 'One\nTwo\nThree\nFour' }, how).catch(() => {});
    await clock.advanceAsync(3000);
    void openDevice()({ comment: 'Zero\nOne\nThree' });
    await clock.advanceAsync(60_000);
    expect(record).toEqual({ rating: 1, comment: 'Zero\nOne\nThree\nFour' });
  },
);

test('what another device takes back stays so: a rating also at once, a text a moment later', async () => {
  const { clock, record, openDevice } = share({ rating: 0, comment: 'Kind' });
  void openDevice()({ rating: 1 });
  await clock.advanceAsync(500);
  record.rating = 0;
  await clock.advanceAsync(10_000);
  void openDevice()({ comment: 'Kind, good' });
  // The only check reads 2.3 s after the start. A text taken back before that would be merged in
  // again.
  await clock.advanceAsync(2500);
  record.comment = 'Kind';
  await clock.advanceAsync(10_000);
  expect(record).toEqual({ rating: 0, comment: 'Kind' });
});

test('after a sleep, what another device has taken out since stays out', async () => {
  const { clock, record, openDevice } = share({ rating: 0, comment: 'Kind' });
  // The check copies the record at 2.3 s but gets its answer an hour later, so it reads again. By
  // then the version before the save is older than 60 s and no longer counts.
  void openDevice()({ comment: 'Kind, good' }, { answers: [0, 3_600_000] });
  await clock.advanceAsync(20_000);
  record.comment = 'Kind';
  await clock.advanceAsync(4_000_000);
  expect(record.comment).toBe('Kind');
});
