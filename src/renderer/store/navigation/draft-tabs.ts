import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppState } from '../app-state';
import type { Tab } from './tab';

type Drafts = Pick<AppState, 'inputDrafts' | 'attachedFilesBySlot'>;

/** Nothing would be lost with the tab. */
export function isPristineDraftTab({ inputDrafts, attachedFilesBySlot }: Drafts, tab: Tab): boolean {
  const slot = makeComposerKey('newThread', tab.id);
  const isUntouched = tab.page.type === 'newThread' && tab.historyStack.length <= 1;
  return isUntouched && !inputDrafts[slot] && !attachedFilesBySlot[slot]?.length;
}

export function isSolePristineDraft(state: Drafts & Pick<AppState, 'tabs'>): boolean {
  const [tab, ...others] = state.tabs;
  return tab !== undefined && others.length === 0 && isPristineDraftTab(state, tab);
}
