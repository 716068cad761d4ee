import { expect, test, vi } from 'vitest';
import { createPortalDialog } from './path-dialogs';
import { runProgram } from './run-program';
import { startTestBus } from './test-bus';

test('the portal answers with the chosen folder or file, or with none', async () => {
  const bus = await startTestBus();
  const asked: unknown[] = [];
  const dialog = (member: string) => (parent: string, title: string, options: Record<string, unknown>) => {
    asked.push([member, parent, title, options]);
    return `/request/${asked.length}`;
  };
  const signature: [string, string, string[], string[]] = ['ssa{sv}', 'o', ['parent', 'title', 'options'], ['handle']];
  const portal = await bus.startProgram('org.freedesktop.portal.Desktop', {
    '/org/freedesktop/portal/desktop': [
      { name: 'org.freedesktop.portal.FileChooser', methods: { OpenFile: signature, SaveFile: signature } },
      { OpenFile: dialog('OpenFile'), SaveFile: dialog('SaveFile') },
    ],
  });
  const answer = (request: number, code: number, results: object) =>
    portal.sendSignal(`/request/${request}`, 'org.freedesktop.portal.Request', 'Response', 'ua{sv}', [code, results]);
  const choose = createPortalDialog({ ...bus.context, id: 'vorn-dev' });

  const save = { defaultPath: '/home/ä b/report.zip', filter: { name: 'Archives', extension: 'zip' } };
  const choices = [
    { title: 'First', parent: 'x11:2a' },
    { title: 'Second', save },
    { title: 'Third' },
    { title: 'Fourth' },
  ].map(choose);
  await vi.waitFor(() => expect(asked).toHaveLength(4));
  expect(asked.slice(0, 2)).toEqual([
    ['OpenFile', 'x11:2a', 'First', { handle_token: 'vorn_dev1', directory: true }],
    [
      'SaveFile',
      '',
      'Second',
      {
        handle_token: 'vorn_dev2',
        current_name: 'report.zip',
        current_folder: Buffer.from('/home/ä b\0'),
        filters: [['Archives', [[0, '*.zip']]]],
      },
    ],
  ]);
  answer(2, 0, { uris: ['file:///home/a/my%20report%23.zip'] });
  answer(3, 0, { uris: ['sftp://server/folder'] });
  answer(1, 1, {});
  expect(await Promise.all(choices.slice(0, 3))).toEqual([null, '/home/a/my report#.zip', null]);

  await portal.close(); // if the portal crashes, its dialogs disappear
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
