import type { StorePorts } from '@vorn/client-core/store/store-context';
import { createTestStore, type GatewayCall } from '@vorn/client-core/store/test-store';
import { systemClock } from '@vorn/gateway-api/clock';
import type { VThread } from '@vorn/gateway-api/thread';
import { onTestFinished, vi } from 'vitest';
import type { StoreApi } from 'zustand/vanilla';
import { type AppState, createAppStore } from './app-state';
import { bindAppStore } from './bound-app-store';
import { logHttpError } from './gateway/log-http-error';
import { holdWindowFor } from './leaving/awaited-saves';
import { launchNavState } from './navigation/launch-state';
import { endSession, startSession } from './session/running-session';
import { wireSessionChrome } from './session-chrome';

/**
 * For tests: a window in which Ada is signed in. `answer` is its gateway. Tests of screens pass `useStore`, which
 * screens read; other tests get a store of their own. The clock is real unless `ports` has another. Parts of an answer
 * that the session can't read are reported in the console.
 */
export function openTestWindow({
  store: app = createAppStore(),
  answer,
  ports,
  workspaceScopedTabs = false,
  threads = [],
}: {
  store?: StoreApi<AppState>;
  answer?(call: GatewayCall): unknown;
  ports?: Partial<StorePorts>;
  workspaceScopedTabs?: boolean;
  threads?: readonly VThread[];
} = {}) {
  vi.stubGlobal('desktopBridge', {
    onMcpOAuthComplete: () => () => {},
    ...(globalThis.desktopBridge as Partial<typeof desktopBridge> | undefined),
    getDeviceId: async () => null,
    onPowerResume: () => () => {},
    closeSystemNotification() {},
  });
  if (!('addEventListener' in globalThis)) {
    vi.stubGlobal('addEventListener', () => {});
    vi.stubGlobal('removeEventListener', () => {});
  }
  const session = createTestStore({
    answer,
    ports: { clock: systemClock, onHttpError: logHttpError, holdWindowFor, ...ports },
  });
  bindAppStore(app);
  const runtime = startSession();
  runtime.store = session.store;
  runtime.http = session.http;
  const unwire = wireSessionChrome(runtime, app);
  onTestFinished(() => {
    unwire();
    endSession();
  });

  for (const thread of threads) session.store.getState().upsertThread(thread);
  const { chatComposerFocusGeneration } = app.getState(); // counts on for as long as the page lives
  app.setState({
    ...app.getInitialState(),
    chatComposerFocusGeneration,
    ...launchNavState(workspaceScopedTabs),
    workspaceScopedTabs,
    sidebarScopeKey: 'ada::local',
  });
  return {
    app: app.getState,
    setApp: app.setState,
    domain: session.store.getState,
    setDomain: session.store.setState,
    emit: session.store.events.emit,
    calls: session.calls,
    toast: (id: string) => app.getState().toasts.find((toast) => toast.id === id),
  };
}
