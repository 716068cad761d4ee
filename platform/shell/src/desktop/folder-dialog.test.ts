import { expect, test, vi } from 'vitest';
import { createPortalDialog } from './folder-dialog';
import { runProgram } from './run-program';
import { startTestBus } from './test-bus';

test('the portal answers with the chosen folder, or with none', async () => {
  const bus = await startTestBus();
  const asked: unknown[] = [];
  const portal = await bus.startProgram('org.freedesktop.portal.Desktop', {
    '/org/freedesktop/portal/desktop': [
      {
        name: 'org.freedesktop.portal.FileChooser',
        methods: { OpenFile: ['ssa{sv}', 'o', ['parent', 'title', 'options'], ['handle']] },
      },
      {
        OpenFile(_parent: string, title: string, { directory }: { directory: boolean }) {
          asked.push([title, directory]);
          return `/request/${asked.length}`;
        },
      },
    ],
  });
  const answer = (request: number, code: number, results: object) =>
    portal.sendSignal(`/request/${request}`, 'org.freedesktop.portal.Request', 'Response', 'ua{sv}', [code, results]);
  const choose = createPortalDialog(bus.context);

  const choices = ['First', 'Second', 'Third', 'Fourth'].map(choose);
  await vi.waitFor(() => expect(asked).toHaveLength(4));
  expect(asked[0]).toEqual(['First', true]);
  answer(2, 0, { uris: ['file:///home/a/my%20folder%23'] });
  answer(3, 0, { uris: ['sftp://server/folder'] });
  answer(1, 1, {});
  expect(await Promise.all(choices.slice(0, 3))).toEqual([null, '/home/a/my folder#', null]);

  await portal.close(); // a portal that crashes takes its dialogs along
  expect(await choices[3]).toBeNull();
  await bus.close();
});

test('a program that shows a dialog ends with this process', async () => {
  const before = process.listeners('exit');
  const shown = runProgram('sleep', ['60']);
  const [end] = process.listeners('exit').filter((listener) => !before.includes(listener));
  end?.(0);
  expect(await shown).toEqual({ code: null, output: '' });
  expect(process.listeners('exit')).toEqual(before);
});
