import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import type { Desktop, DesktopOptions } from '../desktop';
import { desktopEntry, escapeExecPath } from './desktop-entry.mjs';
import { escapeMarkup } from './escape-markup';
import { runProgram } from './run-program';

type LoginItem = Pick<Desktop, 'opensAtLogin' | 'setOpenAtLogin'>;
type Application = Pick<DesktopOptions, 'name' | 'id' | 'command'>;

/** Returns the setting that opens the application at login. Each system keeps it in another place. */
export function createLoginItem(application: Application, platform = process.platform): LoginItem {
  const { id } = application;
  switch (platform) {
    case 'win32':
      return registryItem(application);
    case 'darwin':
      return fileItem(join(homedir(), 'Library/LaunchAgents', `${id}.plist`), () => launchAgent(application));
    default:
      return fileItem(autostartPath(id), () => autostartEntry(application));
  }
}

/**
 * Lets the login of a Linux desktop start the application where it is, as its menu does: people move an AppImage, or
 * replace it by a newer one. All else in the entry stays, since desktops note there that people have switched it off.
 */
export function renewAutostartEntry(application: Application) {
  const path = autostartPath(application.id);
  if (!existsSync(path)) return;
  const entry = readFileSync(path, 'utf8');
  const [command = ''] = /^Exec=.*$/m.exec(autostartEntry(application)) ?? [];
  const renewed = entry.replace(/^Exec=(\/\S*|"[^"]*")$/m, () => command); // people may have added arguments
  if (renewed !== entry) writeFileSync(path, renewed);
}

function autostartPath(id: string) {
  return join(process.env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'autostart', `${id}.desktop`);
}

function fileItem(path: string, content: () => string): LoginItem {
  return {
    opensAtLogin: async () => existsSync(path),
    async setOpenAtLogin(enabled) {
      if (!enabled) return rmSync(path, { force: true });
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, content());
    },
  };
}

function autostartEntry({ name, command }: Application): string {
  return desktopEntry({ Type: 'Application', Name: name, Exec: command().map(escapeExecPath).join(' ') });
}

function launchAgent({ id, command }: Pick<Application, 'id' | 'command'>): string {
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>Label</key><string>${escapeMarkup(id)}</string>
  <key>ProgramArguments</key>
  <array>${command()
    .map((part) => `<string>${escapeMarkup(part)}</string>`)
    .join('')}</array>
  <key>RunAtLoad</key><true/>
</dict>
</plist>
`;
}

const RUN_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run';

function registryItem({ name, command }: Application): LoginItem {
  const value = [RUN_KEY, '/v', name];
  return {
    opensAtLogin: async () => (await runProgram('reg.exe', ['query', ...value])).code === 0,
    async setOpenAtLogin(enabled) {
      const commandLine = command()
        .map((part) => `"${part}"`)
        .join(' ');
      const change = enabled ? ['add', ...value, '/d', commandLine, '/f'] : ['delete', ...value, '/f'];
      const { code } = await runProgram('reg.exe', change);
      if (enabled && code !== 0) throw new Error('Windows did not take the login item');
    },
  };
}
