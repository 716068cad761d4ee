/*
 * Draws the page of plug-ins: a search field, the catalog in sections, and the dialogs for one
 * plug-in or a new server. The store holds the catalog and the test results; this page fetches the
 * catalog when it mounts and tests the connections once entries arrive. The page's own state is
 * the query, the name of the opened entry and whether the form is open. Clicks on tiles come back
 * through stable callbacks, which lets the memoized list skip redraws while someone types.
 */
import type { CatalogEntry, CustomServerInput } from '@vorn/gateway-api/integrations';
import { Plus } from 'lucide-react';
import { memo, useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { SearchInput } from '../../components/ui/controls/text-field';
import { LongText } from '../../components/ui/long-text';
import { ActionButton } from '../../components/ui/page/action-button';
import { PageHeader } from '../../components/ui/page/page-header';
import { openConnectFlow } from '../../store/integrations/connect-flow';
import { probeEntry } from '../../store/integrations/probe-entry';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { SectionHeader, SettingsBlock } from '../rows';
import { AddServerForm } from './add-server-form';
import { PluginModal } from './plugin-modal';
import { dotTone } from './plugin-status';
import { CompactTile, CustomServerRow, NewServerTile, PluginTile, TileGrid } from './plugin-tiles';

/**
 * The order here is the order of the featured tiles, whatever the catalog's own order.
 */
const FIRST_CLASS_SLUGS = ['google', 'slack', 'github', 'linear', 'x'];
const FIRST_CLASS_SET = new Set(FIRST_CLASS_SLUGS);

/** Tells entries of the catalog apart: a server of the user's may have the slug of a service. */
type EntryName = Pick<CatalogEntry, 'slug' | 'source'>;

/** The services that the agent can work with, and the user's own servers. */
export function PluginsView() {
  const session = useSessionStore();
  const catalog = useVornStore((state) => state.catalog);
  const [query, setQuery] = useState('');
  // Holds a name, not the entry, so the dialog follows the store: after a new fetch it shows the
  // fresh entry.
  const [opened, setOpened] = useState<EntryName | null>(null);
  const [isAdding, setIsAdding] = useState(false);
  useEffect(() => void session.getState().fetchCatalog(), [session]);
  useTests(catalog);
  // Makes a new object on each call, even for the same plug-in. `closePlugin` compares by
  // identity, so a close that belongs to an earlier opening leaves a later one alone. The callback
  // itself must stay the same between renders, or `Catalog` would be drawn again with each letter.
  const openPlugin = useCallback(({ slug, source }: EntryName) => setOpened({ slug, source }), []);
  // A dialog closes once its plug-in is disconnected. By then, another one may be open, or the same one again.
  const closePlugin = () => setOpened((now) => (now === opened ? null : now));
  const openForm = useCallback(() => setIsAdding(true), []);

  // The form gets the result after `openConnectFlow` has settled. If connecting fails, the flow is
  // not opened and the error goes on to the form.
  const connectCustom = async (input: CustomServerInput, authMode: CatalogEntry['authMode']) => {
    const result = await session.getState().connectCustom(input, authMode);
    await openConnectFlow(result);
    return result;
  };
  // The field shows `query` at once, while the list gets this value, which may lag behind.
  const searched = useDeferredValue(query);
  // Finds nothing while no entry is opened, or once the opened one has left the catalog; the
  // dialog is then not drawn.
  const open = catalog.find(({ slug, source }) => slug === opened?.slug && source === opened.source);
  return (
    <section aria-label="Plugins" className="absolute inset-0 overflow-y-auto">
      <div className="max-w-page px-page-edge mx-auto flex min-h-full flex-col pt-10 pb-24">
        <PageHeader
          title="Plugins"
          subtitle="Wire vorn into your essential tools — one command center for them all."
          gap="1.5rem"
        />
        <SearchInput type="search" value={query} onChange={setQuery} placeholder="Search plugins..." />
        <Catalog catalog={catalog} query={searched} onOpen={openPlugin} onAdd={openForm} />
      </div>
      {open && <OpenPlugin key={`${open.source} ${open.slug}`} entry={open} onClose={closePlugin} />}
      {isAdding && <AddServerForm onConnectCustom={connectCustom} onClose={() => setIsAdding(false)} />}
    </section>
  );
}

/**
 * Reads the tone here, so a change of it redraws the dialog without the whole page.
 */
function OpenPlugin({ entry, onClose }: { entry: CatalogEntry; onClose(): void }) {
  const tone = useVornStore((state) => dotTone(entry, state));
  return <PluginModal entry={entry} tone={tone} onClose={onClose} />;
}

/** Tests all connections once the catalog is there. */
function useTests(catalog: readonly CatalogEntry[]) {
  const session = useSessionStore();
  const hasTested = useRef(false);
  useEffect(() => {
    // The catalog may be empty at first, and that must not use up the one run. Later fetches
    // change `catalog` too, but the ref keeps them from testing everything again.
    if (hasTested.current || catalog.length === 0) return;
    hasTested.current = true;
    for (const entry of catalog) probeEntry(session.getState(), entry);
  }, [session, catalog]);
}

/**
 * `memo` compares these by identity, so the parent has to pass the same functions from render to
 * render.
 */
interface CatalogProps {
  catalog: readonly CatalogEntry[];
  query: string;
  onOpen(entry: CatalogEntry): void;
  onAdd(): void;
}

/** The catalog's entries. There can be hundreds, so a typed letter must show before they are drawn again. */
const Catalog = memo(function Catalog({ catalog, query, onOpen, onAdd }: CatalogProps) {
  const catalogTest = useVornStore((state) => state.catalogTest);
  const catalogTesting = useVornStore((state) => state.catalogTesting);
  // Sorting depends on the catalog alone, so neither a letter nor a test result repeats it.
  const { featured, others, plugins, servers } = useMemo(() => arrange(catalog), [catalog]);
  // Blanks alone give no search, and the sections stay.
  const wanted = query.trim().toLowerCase();
  const toneOf = (entry: CatalogEntry) => dotTone(entry, { catalogTest, catalogTesting });
  // The slug is enough as a key, because services and own servers stand in separate grids.
  const compactTile = (entry: CatalogEntry) => (
    <CompactTile key={entry.slug} entry={entry} tone={toneOf(entry)} onOpen={onOpen} />
  );
  const serverTile = (entry: CatalogEntry) => (
    <CustomServerRow
      key={entry.slug}
      entry={entry}
      test={catalogTest.get(entry.slug)}
      testing={catalogTesting.has(entry.slug)}
      onOpen={onOpen}
    />
  );

  if (wanted) {
    const isWanted = ({ displayName, description }: CatalogEntry) =>
      displayName.toLowerCase().includes(wanted) || description.toLowerCase().includes(wanted);
    // `plugins` holds featured and other services alike, so the matches form one grid in order of
    // name.
    const foundPlugins = plugins.filter(isWanted);
    const foundServers = servers.filter(isWanted);
    if (foundPlugins.length + foundServers.length === 0) {
      return (
        <div className="text-normal text-muted py-8 text-center">
          <LongText text={`No plugins match “${query.trim()}”.`} />
        </div>
      );
    }
    return (
      <>
        {foundPlugins.length > 0 && (
          <div className="pt-8">
            <TileGrid tiles={foundPlugins.map(compactTile)} />
          </div>
        )}
        {foundServers.length > 0 && (
          <>
            <SectionHeader title="Custom servers" />
            <TileGrid tiles={foundServers.map(serverTile)} />
          </>
        )}
      </>
    );
  }
  // The featured grid has two columns. With an odd number of tiles the first one spans both, so no
  // gap is left: of three, Google takes a row and the other two share the next.
  return (
    <>
      <SectionHeader title="Featured" />
      <div className="grid grid-cols-2 gap-3 [&>:first-child:nth-last-child(odd)]:col-span-2">
        {featured.map((entry) => (
          <PluginTile key={entry.slug} entry={entry} tone={toneOf(entry)} onOpen={onOpen} />
        ))}
      </div>
      {others.length > 0 && (
        <>
          <SectionHeader title="All plugins" />
          <TileGrid tiles={others.map(compactTile)} />
        </>
      )}
      <SectionHeader title="Custom servers" />
      {servers.length > 0 ? (
        <TileGrid tiles={[...servers.map(serverTile), <NewServerTile key="" onClick={onAdd} />]} />
      ) : (
        <FirstServer onAdd={onAdd} />
      )}
    </>
  );
});

/**
 * Sorts a copy, as the array belongs to the store. Own servers are taken out before the featured
 * services are looked up by slug, so one with the slug `github` can't pass for the service. A
 * service that the catalog lacks is skipped. For example, X, Weather, Loom, Google and an own My
 * forge give Google and X as featured, Loom and Weather as others, and My forge as a server.
 */
function arrange(catalog: readonly CatalogEntry[]) {
  const byName = catalog.toSorted((a, b) => a.displayName.localeCompare(b.displayName));
  const plugins = byName.filter(({ source }) => source !== 'custom');
  return {
    featured: FIRST_CLASS_SLUGS.flatMap((slug) => plugins.find((entry) => entry.slug === slug) ?? []),
    others: plugins.filter(({ slug }) => !FIRST_CLASS_SET.has(slug)),
    plugins,
    servers: byName.filter(({ source }) => source === 'custom'),
  };
}

/**
 * Also appears when the catalog could not be loaded, so a server can still be added then.
 */
const FirstServer = ({ onAdd }: { onAdd(): void }) => (
  <SettingsBlock className="flex flex-col items-center py-6 text-center">
    <p className="text-medium text-highlight font-medium">Add a custom MCP server</p>
    <p className="text-normal text-muted pt-0.5 pb-3.5">Connect to any MCP server by URL.</p>
    <ActionButton icon={Plus} iconPosition="start" label="Add server" minWidth="0" onClick={onAdd} />
  </SettingsBlock>
);
