import { dirname, resolve } from 'node:path';
import type { Desktop } from '../desktop';
import { fileURL } from '../file-names';
import type { BusObject } from './bus';
import type { DesktopContext } from './context';
import { openFile } from './open-external';
import { runProgram } from './run-program';

const FILE_MANAGER: BusObject = {
  service: 'org.freedesktop.FileManager1',
  path: '/org/freedesktop/FileManager1',
  interface: 'org.freedesktop.FileManager1',
};

export function createFileManager({ sessionBus }: Pick<DesktopContext, 'sessionBus'>): Desktop['revealFile'] {
  return async (path) => {
    const file = resolve(path); // an absolute path can't be taken for an option
    if (process.platform === 'darwin') {
      const { code } = await runProgram('open', ['-R', file]);
      if (code !== 0) throw new Error(`The file manager could not show ${file}`);
      return;
    }
    if (process.platform === 'win32') {
      await runProgram('explorer.exe', ['/select,', file]); // the exit code is not reliable
      return;
    }
    try {
      const bus = await sessionBus();
      await bus.call(FILE_MANAGER, 'ShowItems', 'ass', [[fileURL(file)], '']);
    } catch {
      await openFile(dirname(file)); // not every file manager can select a file
    }
  };
}
