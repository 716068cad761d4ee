/*
 * Walks through one long history of folders on two devices and checks each stop. The steps build
 * on each other through a shared `view`, so their order matters.
 */
import { expect, test } from 'vitest';
import { DEFAULT_OVERVIEW_VIEW, type TreeRoot } from '../../store/side-panel/side-panel-slice';
import { navigateTreeRoot, stepTreeRoot } from './folder-history';

const here = (path: string): TreeRoot => ({ deviceId: null, path });
const there = (path: string): TreeRoot => ({ deviceId: 'server', path });

test('leads through folders and devices, and back the same way', () => {
  let view = DEFAULT_OVERVIEW_VIEW;
  // Until something is chosen, the thread's folder is on show, as in the panel. It must enter the
  // history as well.
  const shown = () => view.treeRoot ?? here('/harbour');
  const go = (root: TreeRoot) => {
    // Spreading null adds nothing, so a move that leads nowhere leaves the view as it is.
    view = { ...view, ...navigateTreeRoot(view, shown(), root) };
    return shown();
  };
  const step = (direction: 'back' | 'forward') => {
    view = { ...view, ...stepTreeRoot(view, shown(), direction) };
    return shown();
  };

  expect([go(here('/harbour/src')), go(there('/srv')), go(there('/srv/log'))].at(-1)).toEqual(there('/srv/log'));
  // Another device shows the folder where the user was last, whatever folder is proposed.
  expect([go(here('~')), go(there('/srv'))]).toEqual([here('/harbour/src'), there('/srv/log')]);

  expect(navigateTreeRoot(view, shown(), there('/srv/log'))).toBeNull();
  // Copied before stepping, since each step shortens the history. It holds five folders here:
  // /harbour, /harbour/src, /srv, /srv/log and /harbour/src again.
  const ways = [...view.treeBack];
  expect(ways.map(() => step('back'))).toEqual(ways.toReversed());
  expect(stepTreeRoot(view, shown(), 'back')).toBeNull();
  expect(shown()).toEqual(here('/harbour'));
  expect([step('forward'), step('forward')]).toEqual([here('/harbour/src'), there('/srv')]);
  // Going somewhere new after two steps forward drops the rest of the way forward and adds /srv,
  // which was on show, to the way back.
  go(there('/etc'));
  expect(view).toMatchObject({ treeForward: [], treeBack: [here('/harbour'), here('/harbour/src'), there('/srv')] });
});
