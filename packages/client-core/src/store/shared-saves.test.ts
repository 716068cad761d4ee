import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, test } from 'vitest';
import { joinTexts } from '../text/join-texts';
import { createSharedSaves } from './shared-saves';
import { takeTurnsByName } from './turns';

interface Feedback {
  [part: string]: string | number;
  rating: number;
  comment: string;
}

/**
 * A record that several devices save, over a network on which each request takes as long as the test says. `answers` are
 * how much later the first answers to readings come, or how they fail.
 */
function share(stored: Feedback) {
  const clock = createDrivenClock();
  const after = (ms: number) => new Promise<void>((resolve) => void clock.after(ms, resolve));
  const record = { ...stored };
  const openDevice = () => {
    const saveShared = createSharedSaves({ clock, inOneWindow: takeTurnsByName(), onHttpError() {} });
    return (patch: Partial<Feedback>, ms = 100, answers: (number | Error)[] = []) =>
      saveShared<Feedback>('feedback', {
        async read() {
          await after(ms);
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
          await after(ms);
          Object.assign(record, whole);
        },
      });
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
    const { clock, record, openDevice } = share({ rating: 0, comment: '' });
    const saves = [openDevice()(a, 100), openDevice()(b, 150)];
    await clock.advanceAsync(10_000);
    await Promise.all(saves);
    expect(record).toMatchObject(all);
  },
);

test('a device that is told late what is stored does not write over what another one has saved meanwhile', async () => {
  const { clock, record, openDevice } = share({ rating: 0, comment: '' });
  void openDevice()({ comment: 'Short' }, 100, [13_000, 13_000]);
  await clock.advanceAsync(20_000);
  void openDevice()({ comment: 'Kind' });
  await clock.advanceAsync(60_000);
  expect(record.comment).toBe('Kind\nShort');
});

test('what was written over is written again, also if the service could not be asked at first', async () => {
  const { clock, record, openDevice } = share({ rating: 0, comment: '' });
  void openDevice()({ comment: 'Kind' }, 100, [0, new TypeError('Failed to fetch'), new TypeError('Failed to fetch')]);
  void openDevice()({ comment: 'Short' }, 150);
  await clock.advanceAsync(60_000);
  expect(record.comment.split('\n').sort()).toEqual(['Kind', 'Short']);
});

test('what another device takes back stays so, also at once', async () => {
  const { clock, record, openDevice } = share({ rating: 0, comment: 'Kind' });
  void openDevice()({ comment: 'Kind, good' });
  await clock.advanceAsync(500);
  record.comment = 'Kind';
  await clock.advanceAsync(10_000);
  expect(record.comment).toBe('Kind');
});
