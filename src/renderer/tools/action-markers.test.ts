import { expect, test, vi } from 'vitest';
import { inOneLine } from '../components/ui/revealed-text';
import { markerForCall } from './action-markers';
import { failed, running, sampleCall } from './sample-tool-scope';

const cancelled = { outcome: 'cancelled' } as const;

test.each([
  ['schedule', { when: { every_seconds: 3600 } }, {}, 'Set timer: every 1 hour'],
  ['schedule', { at: 'soon', after_seconds: 90 }, {}, 'Set timer: 1 minute, 30 seconds'],
  ['schedule', { cron: '0 9 * * 1' }, running, 'Setting timer: 0 9 * * 1'],
  ['schedule', { when: 'later' }, failed, 'Timer failed'],
  ['schedule', {}, cancelled, 'Setting timer cancelled'],
  ['schedule_job', { title: '', command: 'npm test' }, {}, 'Scheduled automation: npm test'],
  ['cancel_trigger', { handle: 'auto-7' }, {}, 'Stopped automation'],
  ['cancel_trigger', { handle: 't-7' }, { ...failed, ...cancelled }, 'Cancelling timer cancelled'],
  ['cancel_trigger', {}, running, 'Cancelling timer'],
  ['spawn_job', { args: { command: 'npm start' } }, {}, 'Started job: npm start'],
  ['cancel_job', {}, {}, 'Cancelled job'],
])('%s %j %j reads "%s"', (name, args, rest, expected) => {
  const { label, value } = markerForCall(sampleCall(name, args, rest));
  expect([label, value].filter(Boolean).join(': ')).toBe(expected);
});

test('a time is told in the user’s own way', () => {
  const { value } = markerForCall(sampleCall('schedule', { at: '2025-03-05T15:00:00' }));
  expect(value).toBe(new Date(2025, 2, 5, 15).toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' }));
});

test('a time in Arabic has no characters that show as codes', () => {
  const inArabic = new Date(2025, 2, 5, 15).toLocaleString('ar', { dateStyle: 'medium', timeStyle: 'short' });
  vi.spyOn(Date.prototype, 'toLocaleString').mockReturnValueOnce(inArabic);
  const { value } = markerForCall(sampleCall('schedule', { at: '2025-03-05T15:00:00' }));
  expect(inOneLine(String(value), 100)).toBe('05/03/2025\u060C 3:00 \u0645');
});

test('what comes again has an icon of its own', () => {
  const icons = [{ after_seconds: 5 }, { every_seconds: 5 }, { cron: '* * * * *' }].map(
    (when) => markerForCall(sampleCall('schedule', { when })).icon,
  );
  expect(icons.map((icon) => icon === icons[1])).toEqual([false, true, true]);
});
