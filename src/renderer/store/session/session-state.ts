import type { VornState, VornStore } from '@vorn/client-core/store/vorn-store';
import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';

export type SessionStore = StoreApi<SessionState> & Pick<VornStore, 'events'>;

/**
 * The session's state as screens get it. An action that the window has under the same name, like `archiveThread`, can't
 * be called here: call it on `useStore.getState()`, where it also closes tabs and offers to undo. Only the window's own
 * actions call the session's. They declare the state as `VornState`.
 */
export type SessionState = {
  [Name in keyof VornState]: Name extends keyof AppState ? Uncallable<VornState[Name]> : VornState[Name];
};

/** Can't be called, but fits the action's own type: selectors that take `VornState` therefore accept `SessionState`. */
type Uncallable<Action> = Action extends (...args: never[]) => infer Result
  ? (this: never, ...args: never[]) => Result
  : Action;
