import { boundAppStore } from '../bound-app-store';
import { moveSessions } from '../files/editing/editor-sessions';
import type { Move } from '../files/resource-ref';
import { followMoveInTrees } from '../files/tree-controller';

let otherWindows: BroadcastChannel | null = null;

/** Lets the tabs of all windows follow a file or folder that was moved, with all that was typed there. */
export function followMove(move: Move) {
  follow(move);
  otherWindows?.postMessage(move);
}

/** Follows what is moved in other windows. Returns a function that stops this. */
export function followMovesElsewhere(): () => void {
  const opened = new BroadcastChannel('vorn:moved');
  otherWindows = opened;
  opened.addEventListener('message', ({ data }) => follow(data));
  return () => {
    opened.close();
    if (otherWindows === opened) otherWindows = null;
  };
}

/** All in one task: a view that is drawn in between would open the old path again. */
function follow(move: Move) {
  followMoveInTrees(move);
  if (moveSessions(move)) boundAppStore().getState().followMoveInSidePanels(move);
}
