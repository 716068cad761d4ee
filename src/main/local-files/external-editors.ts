import { isAbsolute } from 'node:path';
import type { DetectedEditor } from '@vorn/shared/bridge';
import type { Desktop } from '@vorn/shell/desktop';
import { expandHome } from './expand-home';

/** Code editors that open files through links of their own scheme. */
const EXTERNAL_EDITORS = [
  { id: 'vscode', name: 'VS Code', scheme: 'vscode' },
  { id: 'cursor', name: 'Cursor', scheme: 'cursor' },
];

export async function detectEditors({ opensLinks }: Pick<Desktop, 'opensLinks'>): Promise<DetectedEditor[]> {
  const installed = await Promise.all(EXTERNAL_EDITORS.map(({ scheme }) => opensLinks(scheme)));
  return EXTERNAL_EDITORS.filter((_, index) => installed[index]).map(({ id, name }) => ({ id, name }));
}

/** Returns the link that opens a file in an editor; null for an unknown editor or a relative path. */
export function editorLink(editorId: string, path: string, platform = process.platform): string | null {
  const editor = EXTERNAL_EDITORS.find(({ id }) => id === editorId);
  const file = expandHome(path).toWellFormed(); // half a surrogate pair can't be encoded
  if (!editor || !isAbsolute(file)) return null;
  // A backslash separates folders only on Windows.
  const parts = file.split(platform === 'win32' ? /[\\/]/ : '/').map(encodeURIComponent);
  const address = parts.join('/');
  return `${editor.scheme}://file${address.startsWith('/') ? '' : '/'}${address}`;
}
