import { arch, freemem, release, totalmem } from 'node:os';
import type { BugReportPayload } from '@vorn/shared/bridge-records';
import type { Shell, ShellWindow } from '@vorn/shell/shell';
import { mainBuffer, toolboxBuffer } from '../log-capture';
import { messageOf } from '../message-of';
import type { Secrets } from '../secrets';
import type { UpdaterReport } from '../updater/auto-updater';
import { collectProcessMemoryMB } from './process-sample';
import { type Redact, redactValue } from './redaction';
import type { BundleFiles } from './zip';

export interface BundleSources {
  shell: Pick<Shell, 'processes' | 'version'>;
  toolbox: {
    supervisor: { knownVersion(): string | null; pid(): number | null };
    probeVersion(): Promise<string | null>;
  };
  updater: { getUpdaterState(): UpdaterReport };
}

export interface Bundle {
  files: BundleFiles;
  screenshot: { name: string; png: Uint8Array<ArrayBuffer> } | null;
}

/** Everything that helps to understand a problem, without tokens and without the user's home folder. */
export async function buildBundleFiles(
  page: ShellWindow,
  payload: BugReportPayload,
  { shell, toolbox, updater }: BundleSources,
  /** Null while the keyring does not answer. */
  secrets: Pick<Secrets, 'readDeviceId'> | null,
  redact: Redact,
): Promise<Bundle> {
  const png = payload.includeScreenshot ? await attempt('capturePage', () => page.capture()) : null;
  const screenshot = png && { name: `vorn-screenshot-${fsTimestamp()}.png`, png };
  const { supervisor, probeVersion } = toolbox;
  const [deviceId, toolboxVersion, processMemoryMB, browserVersion] = await Promise.all([
    attempt('getDeviceId', () => secrets?.readDeviceId() ?? null),
    attempt('getToolboxVersion', () => supervisor.knownVersion() ?? probeVersion()),
    attempt('process memory collection', () => collectProcessMemoryMB(shell, supervisor.pid())),
    attempt('getBrowserVersion', () => shell.version()),
  ]);
  const metadata = {
    ...payload.snapshot,
    generatedAt: new Date().toISOString(),
    clientVersion: __CLIENT_VERSION__,
    toolboxVersion,
    deviceId,
    platform: process.platform,
    arch: arch(),
    osRelease: release(),
    locale: Intl.DateTimeFormat().resolvedOptions().locale,
    memoryMB: { total: Math.round(totalmem() / 1024 ** 2), free: Math.round(freemem() / 1024 ** 2) },
    processMemoryMB,
    browserVersion,
    nodeVersion: process.version,
    updater: updater.getUpdaterState(),
    env: collectEnv(),
    note: payload.note,
  };
  const texts = {
    'metadata.json': JSON.stringify(redactValue(metadata, redact), null, 2),
    'main.log': redact(mainBuffer.snapshot()),
    'toolbox.log': redact(toolboxBuffer.snapshot()),
    'renderer.log': redact(payload.rendererLog),
    'http.log': redact(payload.httpLog),
  };
  const files: BundleFiles = new Map(Object.entries(texts).map(([name, text]) => [name, Buffer.from(text)]));
  if (screenshot) files.set(screenshot.name, screenshot.png);
  return { files, screenshot };
}

/** A fact that can't be had is missing in the report; it doesn't stop it. */
async function attempt<T>(fact: string, read: () => T | Promise<T>): Promise<T | null> {
  try {
    return await read();
  } catch (error) {
    console.warn(`[bugreport] ${fact} failed: ${messageOf(error)}`);
    return null;
  }
}

const ENV_VAR_ALLOWLIST = /^(NODE_ENV$|CHROM(E|IUM)_|VORN_)/;
/** Whoever publishes this application has such settings around. */
const ENV_VAR_SECRETS = /TOKEN|SECRET|KEY|PASSWORD(?!_STORE$)/;

export function collectEnv(env = process.env) {
  return Object.fromEntries(
    Object.entries(env).filter(([name]) => ENV_VAR_ALLOWLIST.test(name) && !ENV_VAR_SECRETS.test(name)),
  );
}

/** The current time as a part of file names. */
export function fsTimestamp(): string {
  return new Date().toISOString().replace(/[:.]/g, '-');
}
