import { counted } from '@vorn/client-core/text/counted';

const STEPS = [
  [60, 'minute'],
  [60, 'hour'],
  [24, 'day'],
  [30, 'month'],
  [12, 'year'],
] as const;

/** Returns how long ago a time was, in its largest whole unit. */
export function agoLong(iso: string): string {
  let value = Math.floor((Date.now() - Date.parse(iso)) / 1000);
  if (value < 60) return 'just now';
  let unit = 'second';
  for (const [size, larger] of STEPS) {
    if (value < size) break;
    value = Math.floor(value / size);
    unit = larger;
  }
  return `${counted(value, unit)} ago`;
}

/** Returns a time in the user's own date format. */
export const absolute = (iso: string) =>
  new Date(iso).toLocaleString(undefined, {
    month: 'long',
    day: 'numeric',
    year: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  });
