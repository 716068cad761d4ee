import { expect, test } from 'vitest';
import { CrashLoopTracker } from './crashed-page';

test.each([
  ['within ten seconds', [0, 1, 3, 9.999], [1000, 2000, 4000, 'fast']],
  ['just too far apart for the fast window', [0, 1, 3, 10], [1000, 2000, 4000, 8000]],
  ['twenty seconds apart', [0, 20, 40, 60, 80], [1000, 2000, 4000, 8000, 'sustained']],
  ['after a minute of health each', [0, 61, 122, 183, 244], [1000, 1000, 1000, 1000, 'sustained']],
  ['too rare to be a loop', [0, 76, 152, 228, 304, 380], [1000, 1000, 1000, 1000, 1000, 1000]],
])('crashes %s', (_name, seconds, expected) => {
  const tracker = new CrashLoopTracker();
  const verdicts = seconds.map((second) => tracker.recordCrash(second * 1000));
  expect(verdicts.map((verdict) => (verdict.action === 'reload' ? verdict.delayMs : verdict.reason))).toEqual(expected);
});
