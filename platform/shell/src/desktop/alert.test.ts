import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createAlert } from './alert';
import { startTestBus } from './test-bus';

const TEXT = 'Install <Chromium>, or another browser that this program can use.';

test.each([
  [['zenity', 'xmessage'], `zenity\n--error\n--no-markup\n--title=Vorn\n--text=${TEXT}\n`],
  [['xmessage', 'kdialog'], `kdialog\n--title\nVorn\n--error\n${TEXT}\n`],
  [['xmessage'], 'xmessage\n-center\nInstall <Chromium>, or another browser that this program can\nuse.\n\n'],
])('of %s one shows the text', async (programs, shown) => {
  const dir = mkdtempSync(join(tmpdir(), 'alert-'));
  onTestFinished(() => rmSync(dir, { recursive: true }));
  onTestFinished(() => void vi.unstubAllEnvs());
  const log = join(dir, 'log');
  for (const program of programs) {
    writeFileSync(join(dir, program), `#!/bin/sh\nprintf '%s\\n' ${program} "$@" >> '${log}'\n`, { mode: 0o755 });
  }
  vi.stubEnv('PATH', dir);
  const bus = await startTestBus();
  onTestFinished(() => bus.close());
  await createAlert(bus.context)(TEXT);
  expect(readFileSync(log, 'utf8')).toBe(shown);
});

test('without any of them a notification does, until it is closed', async () => {
  vi.stubEnv('PATH', '');
  onTestFinished(() => void vi.unstubAllEnvs());
  const bus = await startTestBus();
  onTestFinished(() => bus.close());
  const path = '/org/freedesktop/Notifications';
  const name = 'org.freedesktop.Notifications';
  const shown: string[] = [];
  const server = await bus.startProgram(name, {
    [path]: [
      {
        name,
        methods: { GetCapabilities: ['', 'as', [], ['capabilities']], Notify: ['susssasa{sv}i', 'u', [], ['id']] },
      },
      { GetCapabilities: () => [], Notify: (...[, , , title, body]: string[]) => shown.push(`${title}: ${body}`) },
    ],
  });
  const ended = createAlert(bus.context)(TEXT);
  await vi.waitFor(() => expect(shown).toEqual([`Vorn: ${TEXT}`]));
  await vi.waitFor(async () => {
    server.sendSignal(path, name, 'NotificationClosed', 'uu', [1, 2]);
    await Promise.race([ended, Promise.reject(new Error('It still waits.'))]);
  });
});
