import { makeComposerKey, scopeFromComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppState } from '../app-state';
import { withoutKey } from '../collections';
import type { TabGroup } from '../navigation/tab';
import { allGroups } from '../navigation/tab-groups';
import type { ComposerFile } from './composer-file';

/** What is written in a composer, or was. */
export interface Written {
  text: string;
  files: readonly ComposerFile[];
}

export const writtenIn = ({ inputDrafts, attachedFilesBySlot }: AppState, key: string): Written => ({
  text: inputDrafts[key] ?? '',
  files: attachedFilesBySlot[key] ?? [],
});

/** Whether there is anything but blanks. */
export const hasContent = ({ text, files }: Written) => /\S/.test(text) || files.length > 0;

/** Returns the state with these parts as the composer's text and attachments. */
export function composerWith(state: AppState, key: string, parts: readonly Written[]): Partial<AppState> {
  const text = parts.flatMap((part) => part.text || []).join('\n\n');
  const files = parts.flatMap((part) => part.files);
  const inputDrafts = withoutKey(state.inputDrafts, key);
  const attachedFilesBySlot = withoutKey(state.attachedFilesBySlot, key);
  return {
    inputDrafts: text ? { ...inputDrafts, [key]: text } : inputDrafts,
    attachedFilesBySlot: files.length > 0 ? { ...attachedFilesBySlot, [key]: files } : attachedFilesBySlot,
  };
}

/** Returns the composer without a text with which it begins, or null if somebody has changed that. */
export function withoutHead(state: AppState, key: string, { text, files }: Written): Partial<AppState> | null {
  const now = writtenIn(state, key);
  const present = now.text.trimStart();
  if (!present.startsWith(text)) return null;
  const isOther = ({ id }: ComposerFile) => !files.some((file) => file.id === id);
  return composerWith(state, key, [{ text: present.slice(text.length).trimStart(), files: now.files.filter(isOther) }]);
}

/** Returns the state with what stands in several composers in one of them, behind `parts`. */
export function withDraftsIn(
  state: AppState,
  key: string,
  from: readonly string[],
  parts: readonly Written[] = [],
): AppState {
  const keys = [...new Set(from)];
  let emptied = state;
  for (const other of keys) emptied = { ...emptied, ...composerWith(emptied, other, []) };
  return { ...emptied, ...composerWith(emptied, key, [...parts, ...keys.map((other) => writtenIn(state, other))]) };
}

/**
 * Returns the composers for when only the tabs of these groups are left: Home's then also has what was written for new
 * threads in the others.
 */
export function withDraftsAtHome(state: AppState, left: Readonly<Record<string, TabGroup>> = {}): Partial<AppState> {
  const home = makeComposerKey('home', null);
  const leftIds = new Set(tabsIn(left).map(({ id }) => id));
  const gone = tabsIn(allGroups(state)).filter(({ id }) => !leftIds.has(id));
  const keys = [home, ...gone.map(({ id }) => makeComposerKey('newThread', id))];
  const { inputDrafts, attachedFilesBySlot } = withDraftsIn(state, home, keys);
  return { inputDrafts, attachedFilesBySlot };
}

const tabsIn = (groups: Readonly<Record<string, TabGroup>>) => Object.values(groups).flatMap(({ tabs }) => tabs);

/** Returns the composer's key, or that of Home's composer if the composer's tab is closed or shows something else. */
export function composerAtHand(state: AppState, key: string): string {
  const isThere = tabsIn(allGroups(state)).some(
    ({ id, page }) => page.type === 'newThread' && makeComposerKey('newThread', id) === key,
  );
  return isThere || scopeFromComposerKey(key) !== 'newThread' ? key : makeComposerKey('home', null);
}
