import { expect, test } from 'vitest';
import { tabOverflow } from './use-tab-overflow';

// A bar of 400 px, of which 74 are taken: 6 tabs fit at their narrowest.
const narrow = { containerWidth: 400, reservedWidth: 74 };
test.each([
  ['few tabs are as wide as they may get', { ...narrow, tabCount: 2, selectedIndex: 0, maxTabWidth: 108 }, [0, 2, 108]],
  ['more tabs share the room', { ...narrow, tabCount: 4, selectedIndex: 0 }, [0, 4, 61.5]],
  ['too many show as far as the selected one', { ...narrow, tabCount: 11, selectedIndex: 9 }, [4, 10, 206 / 6]],
  [
    'too many show from the first while that includes it',
    { ...narrow, tabCount: 11, selectedIndex: 2 },
    [0, 6, 206 / 6],
  ],
  ['the last is selected', { ...narrow, tabCount: 11, selectedIndex: 10 }, [5, 11, 206 / 6]],
  ['none is selected', { ...narrow, tabCount: 11, selectedIndex: -1 }, [0, 6, 206 / 6]],
  ['one tab shows without any room', { containerWidth: 10, tabCount: 1, selectedIndex: 0 }, [0, 1, 28]],
  ['of several, the selected one does', { containerWidth: 10, tabCount: 3, selectedIndex: 1 }, [1, 2, 28]],
])('%s', (_, options, [startIndex, endIndex, tabWidth]) => {
  expect(tabOverflow(options)).toEqual({ startIndex, endIndex, tabWidth });
});
