import { httpURL, type ServerEnvironment, wsBaseURL } from '@vorn/gateway-api/environments';
import type { PkceLoginResult, SystemNotificationRequest, ToolboxConfig } from '@vorn/shared/bridge';
import { onTestFinished, vi } from 'vitest';
import { createAppStore } from '../app-state';
import { bindAppStore } from '../bound-app-store';
import { setCachedEnvironment } from '../gateway/environment';
import { credential } from '../gateway/session-credential';
import { endSession } from '../session/running-session';
import { installSignIn } from './install-sign-in';

/** A window's store with its sign-in, on an invented machine. A token is a text like "ada@local". */
export function openWindowOnMachine() {
  const machine = {
    storedToken: null as string | null,
    toolbox: null as ToolboxConfig | null,
    /** Tokens that the gateways no longer accept. */
    refusedTokens: new Set<string>(),
    /** Further answers of the gateways, by "GET /path". */
    answers: new Map<string, () => Response>(),
    canDeleteToken: true,
    /** The user whom the browser signs in. */
    person: 'ada',
    loginResult: { success: true } as PkceLoginResult,
    notifications: [] as SystemNotificationRequest[],
    /** What the window has asked of the main process and of the gateways: "getAuthToken", "GET /path as ada@local". */
    calls: [] as string[],
    /** Tokens that were sent to the wrong gateway. */
    strayTokens: [] as string[],
    /** What other windows were told: the gateways at which the user has signed out here. */
    signOuts: [] as ServerEnvironment[],
    /** Called while the answer to a call is on its way. */
    meanwhile: (_call: string): unknown => undefined,
  };

  async function answer<Answer>(call: string, value: Answer): Promise<Answer> {
    callCount++;
    machine.calls.push(call);
    await machine.meanwhile(call);
    return value;
  }

  function gateway(environment: ServerEnvironment, path: string, token = '') {
    const [user, home] = token.split('@');
    if (token && home !== environment) machine.strayTokens.push(token);
    if (!token || home !== environment || machine.refusedTokens.has(token)) return refusal();
    if (path === 'GET /api/session') return Response.json({ user: { id: user }, client: {} });
    return machine.answers.get(path)?.() ?? Response.json(null, { status: 404 });
  }

  vi.stubGlobal('desktopBridge', {
    getAuthToken: () => answer('getAuthToken', machine.storedToken),
    async deleteAuthToken() {
      if (machine.canDeleteToken) machine.storedToken = null;
      await answer('deleteAuthToken', undefined);
      if (!machine.canDeleteToken) throw new Error('The disk is read-only.');
    },
    async pkceLogin(baseURL: string) {
      const environment = baseURL === httpURL('local') ? 'local' : 'dev';
      await answer('pkceLogin', undefined);
      if (machine.loginResult.success) machine.storedToken = `${machine.person}@${environment}`;
      return machine.loginResult;
    },
    cancelPkceLogin: async () => {},
    getDeviceId: async () => null,
    async setToolboxConfig(config: ToolboxConfig) {
      machine.toolbox = config;
    },
    notifyToolboxNetworkOnline: async () => {},
    onPowerResume: () => () => {},
    onMcpOAuthComplete: () => () => {},
    showSystemNotification: (notification: SystemNotificationRequest) => machine.notifications.push(notification),
    closeSystemNotification: () => {},
  });
  vi.stubGlobal('fetch', (url: string, { method, headers }: { method: string; headers: Record<string, string> }) => {
    const { origin, pathname } = new URL(url);
    const call = `${method} ${pathname}`;
    const environment = origin === httpURL('local') ? 'local' : 'dev';
    const token = headers.Authorization?.replace('Bearer ', '');
    return answer(`${call} as ${token}`, gateway(environment, call, token));
  });
  const kept = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
    removeItem: (key: string) => kept.delete(key),
  });
  const focus = new EventTarget();
  vi.stubGlobal('addEventListener', focus.addEventListener.bind(focus));
  vi.stubGlobal('removeEventListener', focus.removeEventListener.bind(focus));
  let hear = (_message: { data: ServerEnvironment }) => {};
  vi.stubGlobal(
    'BroadcastChannel',
    class {
      set onmessage(listener: typeof hear) {
        hear = listener;
      }
      addEventListener() {}
      postMessage = (environment: ServerEnvironment) => machine.signOuts.push(environment);
      close() {}
    },
  );
  /** The user signs out at another window. The next one may have signed in before this window is told. */
  const signOutElsewhere = (environment: ServerEnvironment, nextToken: string | null = null) => {
    machine.storedToken = nextToken;
    machine.toolbox = { gatewayWsUrl: wsBaseURL(environment), token: nextToken };
    hear({ data: environment });
  };
  // No other windows.
  vi.stubGlobal('navigator', { onLine: false, locks: { request: async () => {}, query: async () => ({}) } });
  vi.stubGlobal(
    'WebSocket',
    class {
      close() {}
    },
  ); // never opens
  vi.spyOn(console, 'error').mockReturnValue();

  const store = createAppStore();
  bindAppStore(store);
  setCachedEnvironment(store.getState().environment);
  store.subscribe(({ environment }) => setCachedEnvironment(environment));
  const uninstall = installSignIn(store);

  let isOpen = true;
  const close = async () => {
    if (!isOpen) return;
    isOpen = false;
    endSession();
    credential.adopt(null);
    uninstall();
    await settled();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  };
  onTestFinished(close);
  const receiveFocus = () => focus.dispatchEvent(new Event('focus'));
  return { app: store.getState, store, machine, close, focus: receiveFocus, signOutElsewhere };
}

export function refusal() {
  return Response.json({ detail: { code: 'UNAUTHORIZED', message: 'No', retryable: false } }, { status: 401 });
}

let callCount = 0;

/** Resolves when nothing more happens by itself. */
export async function settled() {
  for (let quietTurns = 0; quietTurns < 6; quietTurns++) {
    const before = callCount;
    await new Promise((resolve) => setTimeout(resolve));
    if (callCount > before) quietTurns = 0;
  }
}
