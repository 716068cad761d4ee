import { sortByRecency } from '@vorn/client-core/threads/thread-selectors';
import { workspaceKeyOf } from '@vorn/client-core/threads/workspace-groups';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { basename } from '@vorn/gateway-api/paths';
import { boundAppStore } from '../bound-app-store';
import { deviceOrHere } from '../devices/this-machine';
import type { SidePanelContent } from '../side-panel/side-panel-content';
import { storeView } from '../store-view';
import { goToThread } from './go-to-thread';
import { goToGroup } from './page-transition';
import { HOME } from './pages';
import { mostRecentThreadOfWorkspace } from './recent-threads';
import { allGroups } from './tab-groups';
import { selectWorkspacePanelThreadId } from './workspace-panel-thread';

const app = () => boundAppStore().getState();

/** Shows the composer of a slot, or the answer that is being written to another person's agent. */
export async function goToComposer(slot: string, threadId: string | null) {
  const { domain } = storeView();
  const isAsk = domain.incomingAsks.some(({ promptId }) => promptId === threadId);
  if (isAsk) app().openPage({ type: 'inbox' });
  else if (threadId !== null) await goToThread(threadId, app);
  else goToNewThread(slot);
  app().requestChatComposerFocus();
}

/** Whether the slot's composer can still be shown. That of a new thread is gone with its tab. */
export const hasComposer = (slot: string) => !slot.startsWith(makeComposerKey('newThread', '')) || tabOf(slot) !== null;

function tabOf(slot: string) {
  for (const [group, { tabs }] of Object.entries(allGroups(app()))) {
    const tab = tabs.find(({ id }) => makeComposerKey('newThread', id) === slot);
    if (tab) return { group, tab };
  }
  return null;
}

function goToNewThread(slot: string) {
  const place = tabOf(slot);
  if (!place) return app().openPage(HOME);
  goToGroup(app, place.group);
  app().selectTab(place.tab.id);
  const draft = place.tab.historyStack.findLast(({ type }) => type === 'newThread');
  if (place.tab.page.type !== 'newThread' && draft) app().navigateCurrentTab(draft);
}

/** Shows a file in the side panel: where the user had it last, if that is known. */
export async function goToFile(deviceId: string | null, path: string) {
  const device = deviceOrHere(deviceId);
  const isShownBy = (content: SidePanelContent) =>
    content.kind === 'file' && content.path === path && deviceOrHere(content.deviceId) === device;
  if (await goToPanel(isShownBy)) return;
  const view = storeView();
  const threadId = selectWorkspacePanelThreadId(view) ?? sortByRecency(view.domain.threads)[0]?.id;
  if (!threadId) return;
  await goToThread(threadId, app);
  const content = { kind: 'file' as const, path, ...(device !== null && { deviceId: device }) };
  app().revealSidePanelTab(threadId, content, basename(path));
}

/** Shows a new file that nobody has saved yet. */
export const goToDraft = (draftId: string) =>
  goToPanel((content) => content.kind === 'draft' && content.draftId === draftId);

/** Shows what a tab of any side panel shows, or has shown before. Returns false if there is none. */
async function goToPanel(isWanted: (content: SidePanelContent) => boolean): Promise<boolean> {
  const { domain } = storeView();
  const places = Object.entries(app().sidePanelTabsByWorkspace).flatMap(([workspace, { tabs }]) => {
    const archived = domain.threads.find((thread) => workspaceKeyOf(thread) === workspace);
    const threadId = mostRecentThreadOfWorkspace(domain.threads, workspace) ?? archived?.id;
    if (threadId === undefined) return [];
    return tabs.flatMap((tab) => {
      const entry = [tab, ...(tab.back ?? []), ...(tab.forward ?? [])].find(({ content }) => isWanted(content));
      return entry ? { threadId, tab, entry } : [];
    });
  });
  const place = places.find(({ tab, entry }) => tab === entry) ?? places[0];
  if (!place) return false;
  const { threadId, tab, entry } = place;
  await goToThread(threadId, app);
  if (tab !== entry) app().navigateSidePanelTab(threadId, tab.id, entry.content, entry.label);
  app().selectSidePanelTab(threadId, tab.id);
  app().setSidePanelOpen(threadId, true);
  return true;
}
