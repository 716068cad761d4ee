import { finishedThreadToastId } from '@vorn/client-core/notifications/finished-thread';
import type { VornStoreEvents } from '@vorn/client-core/store/store-events';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { AudioLines, Inbox } from 'lucide-react';
import type { GetAppState } from '../app-state';
import { currentRuntime } from '../session/running-session';

/** Opens a thread that a notice names, in its project. */
export async function goToThread(threadId: string, getAppState: GetAppState) {
  const runtime = currentRuntime();
  if (!runtime) return;
  const domain = runtime.store.getState;
  const find = async (id: string) => {
    if (!findThreadById(domain(), id)) await domain().fetchThread(id);
    return findThreadById(domain(), id);
  };
  const thread = await find(threadId);
  // A subagent shows beside the thread that it works for.
  const shown = thread?.kind === 'subagent' && thread.parentThreadId ? await find(thread.parentThreadId) : thread;
  if (currentRuntime() !== runtime) return;

  const project = domain().projects.find(({ id }) => id === shown?.projectId) ?? null;
  const { selectedProject, switchProject, openPage } = getAppState();
  if (project?.id !== selectedProject?.id) switchProject(project, shown?.id ?? threadId);
  openPage({ type: 'thread', id: threadId });
}

export function onThreadFinished(
  getAppState: GetAppState,
  { threadId, title, threadTitle, severity }: VornStoreEvents['threadFinished'],
) {
  const { systemNotifications, threadNotifications, upsertToast } = getAppState();
  if (systemNotifications) desktopBridge.showSystemNotification({ threadId, title, body: threadTitle });
  if (!threadNotifications) return;
  upsertToast({
    id: finishedThreadToastId(threadId),
    title,
    type: severity,
    description: threadTitle,
    actions: [{ label: 'Go to chat', onClick: () => void goToThread(threadId, getAppState) }],
    ...(severity !== 'error' && { icon: AudioLines }),
    clampDescription: true,
  });
}

export function onThreadRead(getAppState: GetAppState, { threadId }: VornStoreEvents['threadNotificationsRead']) {
  getAppState().removeToast(finishedThreadToastId(threadId));
  desktopBridge.closeSystemNotification(threadId);
}

export function onAskReceived(
  getAppState: GetAppState,
  { promptId, askerLabel, summary }: VornStoreEvents['askReceived'],
) {
  getAppState().upsertToast({
    id: `ask:${promptId}`,
    title: `${askerLabel}'s vorn asked you a question`,
    type: 'info',
    description: summary,
    actions: [{ label: 'Open inbox', onClick: () => getAppState().openPage({ type: 'inbox' }) }],
    icon: Inbox,
    clampDescription: true,
  });
}

export function onAccountNoticed(
  getAppState: GetAppState,
  { severity, title, body, action, sticky, dedupeKey }: VornStoreEvents['accountNoticed'],
) {
  const viewPlan = () => getAppState().openPage({ type: 'settings', tab: 'plan' });
  getAppState().upsertToast({
    id: dedupeKey ?? crypto.randomUUID(),
    title,
    type: severity,
    description: body,
    ...(action === 'viewPlan' && { actions: [{ label: 'View plan', onClick: viewPlan }] }),
    sticky,
  });
}
