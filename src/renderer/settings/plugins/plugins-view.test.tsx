/*
 * Drives the plug-ins page in a real browser, on top of a test window that answers its requests.
 * `openPlugins` sets the catalog, whether requests fail and how long a disconnection takes, then
 * renders the page. The tests find things by role and accessible name, and wait with polling
 * assertions, since answers and searches reach the page later.
 */
import { HttpError } from '@vorn/gateway-api/http-error';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { openTestWindow } from '../../store/test-window';
import { PluginsView } from './plugins-view';
import '../../styles/app.css';

/**
 * Builds an entry in the snake_case form that the gateway sends. `more` is spread last, so it can
 * replace the defaults.
 */
const entry = (slug: string, display_name: string, more: object = {}) => ({
  slug,
  display_name,
  description: `All of ${display_name}`,
  category: '',
  storage: 'mcp',
  connected: false,
  ...more,
});
/**
 * Neither sorted by name nor in the order of the featured services. The own server has the slug of
 * a service, `github`, yet must not appear among the featured ones.
 */
const CATALOG = [
  entry('x', 'X'),
  entry('weather', 'Weather', { connected: true }),
  entry('loom', 'Loom'),
  entry('google', 'Google'),
  entry('github', 'My forge', { source: 'custom', description: '', connected: true, tool_count: 2 }),
];

const search = page.getByRole('searchbox');
const tile = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * `textContent` joins name and description without a space, hence `GoogleAll of Google`.
 */
const tiles = () =>
  page
    .getByRole('button')
    .elements()
    .map((element) => element.textContent);

beforeEach(() => page.viewport(1000, 800));

async function openPlugins({
  integrations = CATALOG as object[],
  refuses = () => false as boolean,
  disconnect = async () => {},
} = {}) {
  vi.stubGlobal('desktopBridge', { platform: 'linux' });
  const window = openTestWindow({
    store: useStore,
    async answer({ method, path }) {
      if (refuses()) throw new HttpError(500, null, null);
      // The answer waits for the promise of `disconnect`, so a test decides when a disconnection
      // ends.
      if (method === 'DELETE') return disconnect();
      // A path other than the catalog's gets a test result: one tool, and not connected for
      // Weather. That is why My forge shows 1 tool, not the 2 of its entry.
      return path.endsWith('/catalog') ? { integrations } : { connected: !path.includes('weather'), tool_count: 1 };
    },
  });
  const view = await render(
    <div className="relative h-180">
      <PluginsView />
    </div>,
  );
  onTestFinished(view.unmount);
  return window;
}

test('the known services come first, then the others and the own servers by name, each with its state', async () => {
  await openPlugins({ integrations: [entry('github', 'GitHub'), ...CATALOG] });
  await expect.element(tile('Weather All of Weather Action needed')).toBeVisible();
  await expect.element(tile('My forge 1 tool Connected')).toBeVisible();
  expect(tiles()).toEqual([
    'GoogleAll of Google',
    'GitHubAll of GitHub',
    'XAll of X',
    'LoomAll of Loom',
    'WeatherAll of Weather',
    'My forge1 tool',
    'New serverConnect a custom MCP',
  ]);
  await tile(/^Loom/).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Loom');
  await userEvent.keyboard('{Escape}');
  await tile(/^My forge/).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('My forge');
});

test('a search looks at names and descriptions, and says when nothing matches', async () => {
  await openPlugins();
  await search.fill(' OO ');
  // During a search, one more button stands before the tiles; `slice(1)` drops it.
  await expect.poll(() => tiles().slice(1)).toEqual(['GoogleAll of Google', 'LoomAll of Loom']);
  await search.fill('forge');
  await expect.poll(() => tiles().slice(1)).toEqual(['My forge1 tool']);
  // This is the slug of My forge, and a slug is not searched.
  await search.fill('github');
  await expect.element(page.getByText('No plugins match “github”.')).toBeVisible();
  await search.fill('  ');
  await expect.element(page.getByRole('heading', { name: 'Featured' })).toBeVisible();
});

test('without a catalog, an own server can be added', async () => {
  await openPlugins({ refuses: () => true });
  await expect.element(page.getByRole('heading', { name: 'Featured' })).toBeVisible();
  await page.getByRole('button', { name: 'Add server' }).click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
});

test('a plug-in that is looked at again while it is being disconnected stays open', async () => {
  const integrations = [entry('weather', 'Weather', { connected: true })];
  const deletion = Promise.withResolvers<void>();
  await openPlugins({ integrations, disconnect: () => deletion.promise });
  const button = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true });
  await tile(/^Weather/).click();
  await button('Disconnect').click();
  await userEvent.keyboard('{Control>}{Enter}{/Control}{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await tile(/^Weather/).click();
  // Replaced before the deletion resolves, so that a catalog fetched afterwards has Weather as not
  // connected. The dialog must then offer Connect instead of closing.
  integrations[0] = entry('weather', 'Weather');
  deletion.resolve();
  await expect.element(button('Connect')).toBeVisible();
});
