import type { Desktop } from '../desktop';
import type { DesktopContext } from './context';
import { runProgram } from './run-program';

/** Returns a function that tells whether a program opens the links of a scheme. */
export function createLinkPrograms(context: Pick<DesktopContext, 'missing'>): Desktop['opensLinks'] {
  return async (scheme) => {
    try {
      return await hasProgram(scheme);
    } catch (error) {
      context.missing('list of programs for links', error);
      return false;
    }
  };
}

async function hasProgram(scheme: string): Promise<boolean> {
  if (process.platform === 'darwin') {
    const script = `
      ObjC.import('AppKit');
      const link = $.NSURL.URLWithString(${JSON.stringify(`${scheme}://file`)});
      !$.NSWorkspace.sharedWorkspace.URLForApplicationToOpenURL(link).isNil();`;
    return (await runProgram('osascript', ['-l', 'JavaScript', '-e', script])).output.trim() === 'true';
  }
  if (process.platform === 'win32') {
    return (await runProgram('reg.exe', ['query', `HKCR\\${scheme}`, '/v', 'URL Protocol'])).code === 0;
  }
  return (await runProgram('xdg-mime', ['query', 'default', `x-scheme-handler/${scheme}`])).output.trim() !== '';
}
