import type { Display } from '@vorn/shell/shell';
import { expect, test } from 'vitest';
import { initialBounds } from './window-bounds';

const display = (x: number, y: number, width: number, height: number, panel = 0): Display => ({
  bounds: { x, y, width, height },
  workArea: { x, y: y + panel, width, height: height - panel },
  scaleFactor: 1,
  primary: x === 0,
});
const left = display(-1920, 0, 1920, 1080);
const primary = display(0, 0, 1600, 900);

const size = { width: 1000, height: 701, maximized: false };

test.each([
  ['the first window ever fills the work area', null, [left, primary], 0, [0, 0, 1600, 900]],
  ['it leaves room for a panel', null, [display(0, 0, 1600, 900, 30)], 0, [0, 0, 1600, 870]],
  ['a further window stands off', null, [primary], 2, [60, 60, 1600, 900]],
  ['the saved place counts on any display', { ...size, x: -1900, y: 20 }, [left, primary], 1, [-1870, 50, 1000, 701]],
  ['one visible pixel is enough', { ...size, x: 1599, y: 899 }, [primary], 0, [1599, 899, 1000, 701]],
  ['a place beside all displays is given up', { ...size, x: 1600, y: 0 }, [primary], 0, [300, 100, 1000, 701]],
  ['a display that is gone, too', { ...size, x: -1900, y: 20 }, [primary], 0, [300, 100, 1000, 701]],
  ['a size without a place is centred', size, [primary], 0, [300, 100, 1000, 701]],
  ['a size beyond the display stays', { ...size, width: 2000 }, [primary], 0, [-200, 100, 2000, 701]],
])('%s', (_name, saved, displays, openWindows, [x, y, width, height]) => {
  expect(initialBounds(saved, displays, openWindows)).toEqual({ x, y, width, height });
});
