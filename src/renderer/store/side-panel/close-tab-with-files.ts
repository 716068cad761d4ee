import { flushSync } from 'react-dom';
import { useStore } from '../app-store';
import { discardDraft } from '../files/drafts';
import { closeSession, isSessionFollowed } from '../files/editing/editor-sessions';
import { fileTabKey, type SidePanelTabRecord, selectSidePanelForThread } from './side-panel-slice';

/**
 * Closes the tab, its drafts, and the edit sessions of its files that nothing else shows. That includes files in the
 * tab's history: text that was typed there would otherwise count as unsaved, and nobody could find it.
 */
export function closePanelTab(threadId: string, tabId: string) {
  const tab = selectSidePanelForThread(useStore.getState(), threadId).tabs.find(({ id }) => id === tabId);
  if (!tab) return;
  // The tab's own view must be gone first, since it would open the session again.
  flushSync(() => useStore.getState().closeSidePanelTab(threadId, tabId));
  for (const content of contentsOf(tab)) if (content.kind === 'draft') discardDraft(content.draftId);
  const others = Object.values(useStore.getState().sidePanelTabsByWorkspace).flatMap(({ tabs }) => tabs);
  const needed = new Set(others.flatMap(fileKeysOf));
  for (const key of fileKeysOf(tab)) if (!needed.has(key) && !isSessionFollowed(key)) closeSession(key);
}

const contentsOf = ({ content, back = [], forward = [] }: SidePanelTabRecord) => [
  content,
  ...[...back, ...forward].map((entry) => entry.content),
];

const fileKeysOf = (tab: SidePanelTabRecord) =>
  contentsOf(tab).flatMap((content) => (content.kind === 'file' ? fileTabKey(content.deviceId, content.path) : []));
