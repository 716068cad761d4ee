/*
 * Renders the settings view of the plug-ins with made-up records and measures how long typing in
 * its search holds the page. The bridge, the bound store and the session's store are set up first,
 * because the view is rendered without props and has to find its data there. The catalog is
 * fetched before rendering, so the measurement begins with a filled list.
 */
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { createRoot } from 'react-dom/client';
import { createBridgeStandIn } from '../../src/renderer/gallery/bridge-stand-in';
import { PluginsView } from '../../src/renderer/settings/plugins/plugins-view';
import { openStore } from './thread-store';
import { rest, until, watchSearch } from './watch-holds';
import '../../src/renderer/styles/app.css';

const BRANDS = ['github', 'slack', 'google', 'linear', 'x', 'notion', 'sentry', 'stripe', 'grafana', 'posthog'];

/** Returns the longest that a letter in the search of this many plug-ins holds the page. */
export default async function measure({ count }: { count: number }) {
  Object.assign(globalThis, { desktopBridge: createBridgeStandIn({}) });
  bindAppStore(useStore);
  const catalog = Array.from({ length: count }, (_, number) => entryRecord(number));
  const { store } = openStore(async (path) => {
    await rest(0); // every answer comes in a task of its own
    if (path.endsWith('/catalog')) return { integrations: catalog };
    // Requests for anything but the catalog get the same answer, that of a connected server with
    // three tools.
    return { connected: true, tool_count: 3, tool_names: ['find', 'read', 'write'], error: null };
  });
  startSession().store = store;
  await store.getState().fetchCatalog();

  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'position: relative; height: 900px; width: 1100px';
  // One button per plug-in is the least that a full list has, so this tells when all of them are
  // drawn.
  const isWhole = () => view.querySelectorAll('button').length >= count;
  const root = createRoot(view);
  root.render(<PluginsView />);
  await until(isWhole);
  await rest(500);

  const hold = await watchSearch(view, 'service 4', isWhole);
  root.unmount();
  endSession();
  return hold;
}

/** Makes a plug-in. One of ten is connected, and one of fifty is the user's own server. */
function entryRecord(number: number) {
  // Of 500 plug-ins, the 10 numbered 49, 99 and so on are custom, and 50 others are connected as
  // multiples of ten, which makes 60 connected.
  const isCustom = number % 50 === 49;
  return {
    slug: number < BRANDS.length ? BRANDS[number] : `service-${number}`,
    display_name: `Service ${number}`,
    description: 'Reads what is there, and writes what you say',
    category: '',
    storage: 'mcp',
    source: isCustom ? 'custom' : 'catalog',
    connected: isCustom || number % 10 === 0,
    tool_count: 3,
  };
}
