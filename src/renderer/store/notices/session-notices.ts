/*
 * Turns events of the session into toasts and system notifications, and withdraws those about a
 * thread once it is read. Handlers take `getAppState` rather than a state, so that a button
 * clicked much later acts on the store as it is then. Ids made from a thread, a prompt or a dedupe
 * key let a repeated event replace its toast.
 */
import { finishedThreadToastId } from '@vorn/client-core/notifications/finished-thread';
import type { VornStoreEvents } from '@vorn/client-core/store/store-events';
import { AudioLines, Inbox } from 'lucide-react';
import type { GetAppState } from '../app-state';
import { goToThread } from '../navigation/go-to-thread';

/**
 * The two settings work independently, so either signal may appear without the other. An error
 * keeps the icon of its type.
 */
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

/**
 * Withdraws both signals without asking whether they were shown; `removeToast` leaves the state
 * alone when the id is unknown.
 */
export function onThreadRead(getAppState: GetAppState, { threadId }: VornStoreEvents['threadNotificationsRead']) {
  getAppState().removeToast(finishedThreadToastId(threadId));
  desktopBridge.closeSystemNotification(threadId);
}

export function onAskReceived(
  getAppState: GetAppState,
  { promptId, askerLabel, summary }: VornStoreEvents['askReceived'],
) {
  // A prompt that arrives again, say as `ask:7`, renews its toast instead of adding a second.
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

/** Called when another person's agent no longer needs an answer that the user has begun to write. Offers to copy it. */
export function onAnswerUnwanted(getAppState: GetAppState, asker: string, text: string) {
  const copy = () =>
    navigator.clipboard
      .writeText(text)
      .catch((error) => getAppState().notifyError('copyAnswer', error, 'The text could not be copied.'));
  // `holds` keeps newer toasts from pushing this one out while it has the user's text. The fresh
  // id from `addToast` keeps two settled questions apart.
  getAppState().addToast({
    title: `${asker}'s question is settled`,
    type: 'info',
    description: `You had written: ${text}`,
    actions: [{ label: 'Copy', onClick: copy }],
    icon: Inbox,
    clampDescription: true,
    holds: `Your answer to ${asker}`,
  });
}

export function onAccountNoticed(
  getAppState: GetAppState,
  { severity, title, body, action, sticky, dedupeKey }: VornStoreEvents['accountNoticed'],
) {
  const viewPlan = () => getAppState().openPage({ type: 'settings', tab: 'plan' });
  // Without a dedupe key, a random id makes every notice a toast of its own. The plan button also
  // keeps the toast from timing out.
  getAppState().upsertToast({
    id: dedupeKey ?? crypto.randomUUID(),
    title,
    type: severity,
    description: body,
    ...(action === 'viewPlan' && { actions: [{ label: 'View plan', onClick: viewPlan }] }),
    sticky,
  });
}
