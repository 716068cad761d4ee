import type { Desktop } from '../desktop';
import type { DesktopContext } from './context';
import { createNotifications } from './notifications';
import { runProgram } from './run-program';

/** Shows a message with the first of these programs that is installed. Without any, it is a notification. */
export function createAlert(context: DesktopContext): Desktop['alert'] {
  return async (text) => {
    const dialogs: [program: string, ...args: string[]][] = [
      ['zenity', '--error', '--no-markup', `--title=${context.name}`, `--text=${text}`],
      ['kdialog', '--title', context.name, '--error', text],
      ['xmessage', '-center', text.replace(/(.{1,60})(?: |$)/g, '$1\n')], // `xmessage` doesn't wrap lines
      ['osascript', '-e', 'on run argv', '-e', 'display alert (item 1 of argv)', '-e', 'end run', text],
    ];
    for (const [program, ...args] of dialogs) {
      const isShown = await runProgram(program, args).then(
        () => true,
        () => false, // it is not installed
      );
      if (isShown) return;
    }
    const notify = createNotifications(context);
    await new Promise<void>((closed) => {
      notify({ title: context.name, body: text, onClick: closed, onClose: closed });
    });
  };
}
