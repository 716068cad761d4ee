import { wsBaseURL } from '@vorn/gateway-api/environments';
import type { ToolboxConfig } from '@vorn/shared/bridge';
import { subscribeToNetworkState } from '../gateway/connectivity';
import { getEnvironment } from '../gateway/environment';
import { logHttpError } from '../gateway/log-http-error';
import { credential } from '../gateway/session-credential';

/** Makes this machine a device of whoever is signed in; it is nobody's without a token. */
export function syncToolboxConfig() {
  void send({ gatewayWsUrl: wsBaseURL(getEnvironment()), token: credential.current() });
}

export function stopToolbox() {
  void send({ gatewayWsUrl: null, token: null });
}

async function send(config: ToolboxConfig) {
  try {
    await desktopBridge.setToolboxConfig(config);
  } catch (error) {
    logHttpError('setToolboxConfig', error);
  }
}

/** The toolbox then need not wait for its next attempt to connect. Returns what ends it. */
export function installToolboxNetworkRecovery(): () => void {
  return subscribeToNetworkState((online) => {
    if (!online) return;
    void desktopBridge.notifyToolboxNetworkOnline().catch((error) => logHttpError('notifyToolboxNetworkOnline', error));
  });
}
