import { wsBaseURL } from '@vorn/gateway-api/environments';
import type { ToolboxConfig } from '@vorn/shared/bridge';
import { getEnvironment } from '../gateway/environment';
import { logHttpError } from '../gateway/log-http-error';
import { subscribeToNetworkState } from '../gateway/online';
import { credential } from '../gateway/session-credential';

/** Makes this machine a device of the signed-in user. While nobody is signed in, it is no user's device. */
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

/** Tells the toolbox when the network is back, so that it connects without waiting. Returns a function that stops this. */
export function installToolboxNetworkRecovery(): () => void {
  return subscribeToNetworkState((online) => {
    if (!online) return;
    void desktopBridge.notifyToolboxNetworkOnline().catch((error) => logHttpError('notifyToolboxNetworkOnline', error));
  });
}
