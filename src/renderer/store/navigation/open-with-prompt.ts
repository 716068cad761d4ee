import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { GetAppState } from '../app-state';

/** Opens a new thread whose first message is written but not sent. */
export function openWithPrompt(prompt: string, getAppState: GetAppState) {
  getAppState().openNewTab({ type: 'newThread' });
  const { selectedTabId, setInputDraft } = getAppState();
  if (selectedTabId) setInputDraft(makeComposerKey('newThread', selectedTabId), prompt);
}
