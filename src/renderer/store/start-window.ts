/*
 * Sets up the window's store in an order that matters: saved state comes back first, and the
 * bindings, the environment and the update cohort read the store after it. From then on,
 * subscriptions keep the cached environment and the network state current. The helpers for pinned
 * and visible threads are passed as functions, so each call reads the store as it is at that
 * moment.
 */
import { ServerEnvironment, setLocalGatewayPort } from '@vorn/gateway-api/environments';
import { useStore } from './app-store';
import { bindAppStore } from './bound-app-store';
import { setCachedEnvironment } from './gateway/environment';
import { isOnline, subscribeToNetworkState } from './gateway/online';
import { reachability } from './gateway/reachability';
import { threadInView } from './navigation/thread-in-view';
import { persistStore } from './saved-state/persist-store';
import { bindShownThreads } from './session/shown-threads';

/** Restores the window's saved state, and connects its store with what depends on it. Called before the first screen. */
export function startWindow() {
  persistStore(useStore);
  bindAppStore(useStore);
  bindShownThreads({ pinned: pinnedThreadIds, visible: visibleThreadId });

  // `subscribe` reports later changes only, so the present environment is copied first. The
  // subscription must stand before `goToOwnGateway`, whose switch reaches the cache through it.
  setCachedEnvironment(useStore.getState().environment);
  useStore.subscribe(({ environment }) => setCachedEnvironment(environment));
  goToOwnGateway();

  const followNetwork = (networkOnline: boolean) => {
    // The outage is noted before the store changes, so whoever reacts to `networkOnline` finds it
    // noted already.
    if (!networkOnline) reachability.noteOutage();
    useStore.setState({ networkOnline });
  };
  followNetwork(isOnline());
  subscribeToNetworkState(followNetwork);

  desktopBridge
    .setUpdateCohort(useStore.getState().updateCohort)
    .catch((error) => console.warn('[settings] the main process does not know the update cohort:', error));
}

function pinnedThreadIds(): string[] {
  const { tabs, currentThreadId } = useStore.getState();
  const inTabs = tabs.flatMap(({ page }) => (page.type === 'thread' ? page.id : []));
  // The current thread may also stand in a tab, and is then listed twice.
  return currentThreadId === null ? inTabs : [...inTabs, currentThreadId];
}

function visibleThreadId(): string | null {
  return document.hasFocus() ? threadInView(useStore.getState()) : null;
}

/** Uses the gateway that a development build was started with, whichever one was chosen before. */
function goToOwnGateway() {
  const settings = new URLSearchParams(location.search);
  const port = settings.get('gateway-port');
  if (port !== null) setLocalGatewayPort(Number(port));
  if (settings.has('own-gateway')) useStore.getState().setEnvironment(ServerEnvironment.Local);
}
