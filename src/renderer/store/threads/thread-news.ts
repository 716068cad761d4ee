import type { VornState } from '@vorn/client-core/store/vorn-store';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { isThreadStatusActive, type ThreadStatus } from '@vorn/gateway-api/thread';
import { isTextBegun } from '../../keys/focused';
import { isTyping } from '../../keys/settled';
import type { GetAppState } from '../app-state';
import { vornStore } from '../session/running-session';
import { onGitStateTouched } from '../side-panel/tool-news';
import { notifyRemoteArchived } from './thread-toasts';

/**
 * Closes threads that another client, or the agent, has archived or deleted. The one in which the user has begun a text,
 * or types, stays in view: they would else go on in the next one.
 */
export function closeGone(getAppState: GetAppState, threadIds: readonly string[]) {
  const { currentThreadId, appView, closeTabsForThreads } = getAppState();
  const inUse = !appView && (isTextBegun() || isTyping()) ? currentThreadId : null;
  closeTabsForThreads(threadIds.filter((id) => id !== inUse));
}

export function onThreadsRemotelyArchived(getAppState: GetAppState, threadIds: readonly string[]) {
  closeGone(getAppState, threadIds);
  const domain = vornStore().getState();
  const own = threadIds.filter((id) => findThreadById(domain, id)?.kind !== 'subagent');
  if (own.length > 0) notifyRemoteArchived(getAppState, own);
}

export function onThreadTransitioned(getAppState: GetAppState, threadId: string, status: ThreadStatus) {
  if (isThreadStatusActive(status)) return;
  getAppState().clearThreadTokens(threadId); // they are for the agent's current step only
  // Commands that failed or were stopped may have written files, too, and so may jobs, and agents out of view.
  onGitStateTouched(getAppState, threadId);
}

/** Unticks threads that were archived, moved or deleted: the user no longer sees them where they ticked them. */
export function untickThreadsGone(getAppState: GetAppState, domain: VornState, before: VornState) {
  if (domain.threads === before.threads) return;
  const gone = [...getAppState().checkedThreadIds].filter((id) => {
    const then = findThreadById(before, id);
    const now = findThreadById(domain, id);
    return then && (then.archived !== now?.archived || then.projectId !== now.projectId);
  });
  if (gone.length > 0) getAppState().setThreadsChecked(gone, false);
}
