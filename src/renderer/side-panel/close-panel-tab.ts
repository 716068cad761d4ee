import { flushSync } from 'react-dom';
import { useStore } from '../store/app-store';
import { discardDraft } from '../store/files/drafts';
import { closeSession, isSessionFollowed } from '../store/files/editing/editor-sessions';
import { fileTabKey, selectSidePanelForThread } from '../store/side-panel/side-panel-slice';

/** Closes the tab, and with it a draft, or the edit session of its file unless something else still shows that. */
export function closePanelTab(threadId: string, tabId: string) {
  const { tabs } = selectSidePanelForThread(useStore.getState(), threadId);
  const content = tabs.find(({ id }) => id === tabId)?.content;
  // The tab's own view must be gone: it would open the session again.
  flushSync(() => useStore.getState().closeSidePanelTab(threadId, tabId));
  if (content?.kind === 'draft') discardDraft(content.draftId);
  if (content?.kind !== 'file') return;
  const key = fileTabKey(content.deviceId, content.path);
  if (!hasTabOf(key) && !isSessionFollowed(key)) closeSession(key);
}

const hasTabOf = (key: string) =>
  Object.values(useStore.getState().sidePanelTabsByWorkspace).some(({ tabs }) =>
    tabs.some(({ content }) => content.kind === 'file' && fileTabKey(content.deviceId, content.path) === key),
  );
