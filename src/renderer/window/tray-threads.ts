import { selectLiveThreadsByRecency } from '@vorn/client-core/threads/thread-selectors';
import { threadDisplayTitle } from '@vorn/client-core/threads/thread-title';
import type { TrayState } from '@vorn/shared/bridge';
import { useEffect } from 'react';
import { useVornStore } from '../store/session/session-scope';
import type { SessionState } from '../store/session/session-state';
import { useStableSelector } from '../store/stable-selector';

const TRAY_RECENT_LIMIT = 15;

function selectTrayThreads(state: SessionState) {
  const latest = selectLiveThreadsByRecency(state).slice(0, TRAY_RECENT_LIMIT);
  return latest.map((thread) => ({ id: thread.id, title: threadDisplayTitle(thread) }));
}

/** Offers the latest threads in the tray, until the user signs out. */
export function useTrayThreads() {
  const recentThreads = useVornStore(useStableSelector(selectTrayThreads));
  useEffect(() => tell(recentThreads), [recentThreads]);
  useEffect(() => () => tell([]), []);
}

function tell(recentThreads: TrayState['recentThreads']) {
  desktopBridge.updateTrayState({ recentThreads });
}
