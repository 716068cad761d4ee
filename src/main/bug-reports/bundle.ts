import { arch, freemem, release, totalmem } from 'node:os';
import { setTimeout as delay } from 'node:timers/promises';
import type { BugReportPayload } from '@vorn/shared/bridge';
import { messageOf } from '@vorn/shell/message-of';
import type { Shell, ShellWindow } from '@vorn/shell/shell';
import type { Secrets } from '../secrets';
import type { UpdaterReport } from '../updater/auto-updater';
import { mainBuffer, toolboxBuffer } from './log-capture';
import { collectProcessMemoryMB } from './process-sample';
import { type Redact, redactValue } from './redaction';
import type { BundleFiles } from './zip';

export interface BundleSources {
  shell: Pick<Shell, 'processes' | 'version'>;
  toolbox: {
    supervisor: { knownVersion(): string | null; pid(): number | null };
    probeToolboxVersion(): Promise<string | null>;
  };
  updater: { getUpdaterState(): UpdaterReport };
}

export interface Bundle {
  files: BundleFiles;
  screenshot: { name: string; png: Uint8Array<ArrayBuffer> } | null;
}

/** Returns everything that helps to understand a problem, without tokens and without the user's home folder. */
export async function buildBundleFiles(
  page: ShellWindow,
  payload: BugReportPayload,
  { shell, toolbox, updater }: BundleSources,
  /** Null while the keyring doesn't answer. */
  secrets: Pick<Secrets, 'readDeviceId'> | null,
  redact: Redact,
): Promise<Bundle> {
  const { supervisor, probeToolboxVersion } = toolbox;
  const [png, deviceId, toolboxVersion, processMemoryMB, browserVersion] = await Promise.all([
    payload.includeScreenshot ? attempt('capturePage', () => page.capture()) : null,
    attempt('getDeviceId', () => secrets?.readDeviceId() ?? null),
    attempt('getToolboxVersion', () => supervisor.knownVersion() ?? probeToolboxVersion()),
    attempt('process memory collection', () => collectProcessMemoryMB(shell, supervisor.pid())),
    attempt('getBrowserVersion', () => shell.version()),
  ]);
  const screenshot = png && { name: `vorn-screenshot-${fsTimestamp()}.png`, png };
  const metadata = {
    ...payload.snapshot,
    generatedAt: new Date().toISOString(),
    clientVersion: __VORN_CLIENT_VERSION__,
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

/** How long finding out a single fact may take. */
const FACT_TIMEOUT_MS = 6000;

/**
 * Returns a fact for the report, or null if it can't be found out in time. A minimised window, for example, never gives
 * a picture.
 */
export async function attempt<T>(
  fact: string,
  read: () => T | Promise<T>,
  timeoutMs = FACT_TIMEOUT_MS,
): Promise<T | null> {
  const tooLate = async () => {
    await delay(timeoutMs, null, { ref: false });
    throw new Error('no answer');
  };
  try {
    return await Promise.race([read(), tooLate()]);
  } catch (error) {
    console.warn(`[bugreport] ${fact} failed: ${messageOf(error)}`);
    return null;
  }
}

const ENV_VAR_ALLOWLIST = /^(NODE_ENV$|CHROM(E|IUM)_|VORN_(?!TOKEN|UPDATES_PRIVATE_KEY))/;

function collectEnv() {
  return Object.fromEntries(Object.entries(process.env).filter(([name]) => ENV_VAR_ALLOWLIST.test(name)));
}

/** Returns the current time in a form for file names. */
export function fsTimestamp(): string {
  return new Date().toISOString().replace(/[:.]/g, '-');
}
