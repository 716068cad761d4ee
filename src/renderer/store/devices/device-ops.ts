/*
 * Connects the shared device operations to this window's session and to the desktop bridge. Calls
 * to the gateway use a client made anew each time, so they go to the session of that moment, while
 * local calls run over the bridge if it has a toolbox module.
 */
import { abortError } from '@vorn/gateway-api/abort';
import type { ToolboxInvokeOutcome, ToolboxInvokeRequest } from '@vorn/shared/bridge';
import { installDeviceOpsPlatform, type LocalInvoke } from '@vorn/toolbox-protocol/device-ops-platform';
import { createSessionRest } from '../gateway/rest';
import { currentRuntime } from '../session/running-session';

/** Enables this window to read and change files and repositories on the user's devices. */
export function installDeviceOps(route: LocalInvoke['route']) {
  installDeviceOpsPlatform({
    json: (...call) => restOfSession().client.json(...call),
    get rest() {
      return restOfSession().config;
    },
    localInvoke: { route, invoke: desktopBridge.hasToolboxModule ? invokeLocalToolbox : undefined },
  });
}

function restOfSession() {
  const runtime = currentRuntime();
  // Turns true once another session, or none, has replaced the one captured above.
  return createSessionRest(() => currentRuntime() !== runtime);
}

async function invokeLocalToolbox(request: ToolboxInvokeRequest, signal?: AbortSignal): Promise<ToolboxInvokeOutcome> {
  if (!signal) return desktopBridge.toolboxInvoke(request);
  // A signal that has already fired sends no further event, so the listener below would never run.
  if (signal.aborted) throw abortError();
  const id = crypto.randomUUID();
  return new Promise((resolve, reject) => {
    const abort = () => {
      desktopBridge.toolboxInvokeCancel(id);
      // Rejects without waiting for the bridge; an answer that still arrives changes nothing, as a
      // promise settles once.
      reject(abortError());
    };
    signal.addEventListener('abort', abort, { once: true });
    void desktopBridge
      .toolboxInvoke({ ...request, id })
      .then(resolve, reject)
      .finally(() => signal.removeEventListener('abort', abort));
  });
}
