import { expect, test } from 'vitest';
import { createFileManager } from './file-manager';
import { startTestBus } from './test-bus';

test.runIf(process.platform === 'linux')('the file manager shows a file, selected', async () => {
  const bus = await startTestBus();
  const shown: unknown[] = [];
  await bus.startProgram('org.freedesktop.FileManager1', {
    '/org/freedesktop/FileManager1': [
      { name: 'org.freedesktop.FileManager1', methods: { ShowItems: ['ass', '', ['uris', 'startup'], []] } },
      { ShowItems: (uris: string[]) => void shown.push(uris) },
    ],
  });
  await createFileManager(bus.context)('/home/a/50% #1.txt');
  expect(shown).toEqual([['file:///home/a/50%25%20%231.txt']]);
  await bus.close();
});
