import { spawn } from 'node:child_process';
import { fileURL } from '../file-names';

/** Some programs that open links become the browser itself. One that still runs after this time has succeeded. */
const TAKEN_MS = 2000;

export async function openExternal(url: string, [program, ...args] = opener()): Promise<void> {
  const address = new URL(url).href; // begins with a scheme, so it can't be taken for an option
  await new Promise<void>((resolve, reject) => {
    const child = spawn(program, [...args, address], { detached: true, stdio: 'ignore', windowsHide: true });
    child.unref();
    setTimeout(resolve, TAKEN_MS).unref();
    child.on('error', reject);
    child.on('exit', (code) => (code === 0 ? resolve() : reject(new Error(`${program} could not open the link`))));
  });
}

export function openFile(path: string): Promise<void> {
  return openExternal(fileURL(path));
}

function opener(): [string, ...string[]] {
  switch (process.platform) {
    case 'darwin':
      return ['open'];
    case 'win32':
      return ['rundll32.exe', 'url.dll,FileProtocolHandler'];
    default:
      if (process.env.DISPLAY || process.env.WAYLAND_DISPLAY || process.env.BROWSER) return ['xdg-open'];
      throw new Error('There is no display to open anything on');
  }
}
