import { isAbsolute } from 'node:path';
import { systemClock } from '@vorn/gateway-api/clock';
import { isRasterImagePath } from '@vorn/gateway-api/mime-types';
import type { Desktop } from '@vorn/shell/desktop';
import { messageOf } from '@vorn/shell/message-of';
import type { Bridge } from '../bridge';
import { expandHome } from './expand-home';
import { detectEditors, editorLink } from './external-editors';
import { FileWatchers } from './file-watchers';
import { detectGit } from './git-detect';
import { transcodeHeic } from './heic';
import { readFileBytes } from './read-file-bytes';

export interface FileServices {
  desktop: Desktop;
  /** Takes over the user's own PATH, by which git may be found. */
  hydrateShellPath(): Promise<void>;
}

/** Answers the pages' requests for files of this machine, with the rights of the user. */
export function answerFileRequests(bridge: Bridge, { desktop, hydrateShellPath }: FileServices) {
  const fileWatchers = new FileWatchers(systemClock);

  bridge.handle('readFileBytes', (_page, path) => readFileBytes(path));
  bridge.handle('watchFile', (page, path) => fileWatchers.watch(page, path));
  bridge.handle('unwatchFile', (page, path) => fileWatchers.unwatch(page, path));
  bridge.handle('transcodeHeic', (_page, bytes) => transcodeHeic(bytes));
  bridge.handle('gitDetect', async (_page, path) => {
    await hydrateShellPath();
    return detectGit(path);
  });

  bridge.handle('showItemInFolder', (_page, path) => tryToOpen(desktop.revealFile(expandHome(path))));
  bridge.handle('detectEditors', () => detectEditors(desktop));
  bridge.handle('openInEditor', async (_page, editorId, path) => {
    const link = editorLink(editorId, path);
    if (link) await tryToOpen(desktop.openExternal(link));
  });
  bridge.handle('openInPreview', async (_page, path) => {
    const file = expandHome(path);
    if (isAbsolute(file) && isRasterImagePath(file)) await tryToOpen(desktop.openFile(file));
  });
  bridge.handle('showOpenDialog', async (_page, { message }) => {
    const folder = await desktop.chooseFolder({ title: message });
    return folder === null ? { canceled: true, filePaths: [] } : { canceled: false, filePaths: [folder] };
  });
}

/** Only logs a failure to open another program. The user sees by themselves whether it has opened. */
async function tryToOpen(opening: Promise<void>) {
  await opening.catch((error) => console.warn(`[main] ${messageOf(error)}`));
}
