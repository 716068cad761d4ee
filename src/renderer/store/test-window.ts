import type { StorePorts } from '@vorn/client-core/store/store-context';
import { createTestStore, type GatewayCall } from '@vorn/client-core/store/test-store';
import type { VThread } from '@vorn/gateway-api/thread';
import { onTestFinished, vi } from 'vitest';
import { createAppStore } from './app-state';
import { launchNavState } from './navigation/launch-state';
import { endSession, startSession } from './session/running-session';
import { wireSessionChrome } from './session-chrome';
import { bindAppStoreForViews } from './store-view';

/** For tests: the store of a window in which Ada is signed in, at a gateway that is the function `answer`. */
export function openTestWindow({
  answer,
  ports,
  workspaceScopedTabs = false,
  threads = [],
}: {
  answer?(call: GatewayCall): unknown;
  ports?: Partial<StorePorts>;
  workspaceScopedTabs?: boolean;
  threads?: readonly VThread[];
} = {}) {
  vi.stubGlobal('desktopBridge', {
    getDeviceId: async () => null,
    onPowerResume: () => () => {},
    closeSystemNotification() {},
  });
  vi.stubGlobal('addEventListener', () => {});
  vi.stubGlobal('removeEventListener', () => {});
  const session = createTestStore({ answer, ports });
  const app = createAppStore();
  bindAppStoreForViews(app);
  const runtime = startSession();
  runtime.store = session.store;
  const unwire = wireSessionChrome(runtime, app);
  onTestFinished(() => {
    unwire();
    endSession();
  });

  for (const thread of threads) session.store.getState().upsertThread(thread);
  app.setState({ ...launchNavState(workspaceScopedTabs), workspaceScopedTabs, sidebarScopeKey: 'ada::local' });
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
