import { join } from 'node:path';
import { serverEnvironmentConfig } from '@vorn/gateway-api/environments';
import { UNREACHABLE } from '@vorn/gateway-api/http-error';
import type {
  BugReportPayload,
  BugReportSaveResult,
  BugReportUploadRequest,
  BugReportUploadResult,
} from '@vorn/shared/bridge';
import type { Desktop } from '@vorn/shell/desktop';
import { messageOf } from '@vorn/shell/message-of';
import type { Shell, ShellWindow } from '@vorn/shell/shell';
import type { Bridge } from '../bridge';
import type { Secrets } from '../secrets';
import { type BundleSources, buildBundleFiles, fsTimestamp } from './bundle';
import { downloadsFolder } from './downloads-folder';
import { createRedactor, homeFolders, redactValue } from './redaction';
import { writeZip, zipToBuffer } from './zip';

export interface BugReportOptions extends BundleSources {
  bridge: Bridge;
  desktop: Pick<Desktop, 'chooseSavePath'>;
  shell: BundleSources['shell'] & Pick<Shell, 'fetch'>;
  /** Returns null if nothing has needed the keyring yet. */
  openedSecrets(): Promise<Pick<Secrets, 'readAuthToken' | 'readDeviceId'>> | null;
}

/** Lets pages save a report of a problem to a file, or send it to the gateway. */
export function registerBugReportIpc({ bridge, desktop, openedSecrets, ...sources }: BugReportOptions) {
  async function build(page: ShellWindow, payload: BugReportPayload, authToken: string) {
    // Doesn't wait for the keyring: it may be locked, and the report may be about that.
    const opened = await Promise.race([openedSecrets(), null]);
    const tokens = [authToken, opened?.readAuthToken() ?? ''];
    const redact = createRedactor({ tokens, homes: homeFolders() });
    return { redact, ...(await buildBundleFiles(page, payload, sources, opened, redact)) };
  }

  async function save(page: ShellWindow, payload: BugReportPayload): Promise<BugReportSaveResult> {
    try {
      const path = await desktop.chooseSavePath({
        title: 'Save bug report',
        defaultPath: join(downloadsFolder(), defaultBundleName()),
        filter: { name: 'Zip', extension: 'zip' },
      });
      if (path === null) return { saved: false };
      const { files } = await build(page, payload, '');
      await writeZip(path, files);
      return { saved: true, path };
    } catch (error) {
      return { saved: false, error: messageOf(error) };
    }
  }

  async function upload(page: ShellWindow, request: BugReportUploadRequest): Promise<BugReportUploadResult> {
    const { payload, baseURL, authToken } = request;
    if (!authToken) return { ok: false, error: 'Not authenticated' };
    // Logs and token are sent only to the client's own gateways.
    if (!Object.values(serverEnvironmentConfig).some(({ httpURL }) => httpURL === baseURL)) {
      console.warn('[security] blocked bug report for an unknown gateway');
      return { ok: false, error: 'Unknown gateway' };
    }
    const form = new FormData();
    try {
      const { files, screenshot, redact } = await build(page, payload, authToken);
      form.set('note', redact(payload.note));
      form.set('errors', JSON.stringify(redactValue(payload.recentErrors, redact)));
      form.set('bundle', new Blob([await zipToBuffer(files)], { type: 'application/zip' }), defaultBundleName());
      if (screenshot) form.set('screenshot', new Blob([screenshot.png], { type: 'image/png' }), screenshot.name);
    } catch (error) {
      return { ok: false, error: `Could not build bundle: ${messageOf(error)}` };
    }
    try {
      return await send(sources.shell.fetch, `${baseURL}/api/bugreport`, authToken, form);
    } catch (error) {
      console.warn(`[bugreport] no answer came: ${messageOf(error)}`);
      return { ok: false, error: UNREACHABLE };
    }
  }

  bridge.handle('saveBugReport', save);
  bridge.handle('uploadBugReport', upload);
}

async function send(
  fetch: Shell['fetch'],
  url: string,
  authToken: string,
  form: FormData,
): Promise<BugReportUploadResult> {
  const response = await fetch(url, {
    method: 'POST',
    headers: { Authorization: `Bearer ${authToken}`, 'X-Vorn-Client-Version': __VORN_CLIENT_VERSION__ },
    body: form,
  });
  const body: unknown = await response.json().catch(() => ({}));
  if (!response.ok) {
    return { ok: false, status: response.status, body, traceId: response.headers.get('x-trace-id') };
  }
  const { identifier, url: issue } = Object(body);
  if (!identifier || !issue) return { ok: false, error: 'Server returned no issue URL' };
  return { ok: true, identifier, url: issue };
}

const defaultBundleName = () => `vorn-bugreport-${fsTimestamp()}.zip`;
