import { vornStore } from '../store/session/running-session';

/** The running session's actions. */
export const act = () => vornStore().getState();
