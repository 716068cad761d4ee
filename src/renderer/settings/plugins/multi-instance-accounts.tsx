/*
 * Lists the connected accounts of a service as chips, each with a state and a menu of actions. A
 * chip reads the test of its own account from the store by slug and derives its tone from that.
 * The actions go through the session's store, and a new test there changes the tone again. Signing
 * in again happens outside the app, so a local state with a time limit covers that wait.
 */
import type { CatalogEntry } from '@vorn/gateway-api/integrations';
import { Ellipsis, RefreshCcw, RotateCw, Trash2 } from 'lucide-react';
import { type MouseEvent, useEffect, useState } from 'react';
import { IconButton } from '../../components/ui/controls/icon-button';
import { ContextMenu, type ContextMenuItem, useContextMenu } from '../../components/ui/menus/context-menu';
import { openConnectFlow } from '../../store/integrations/connect-flow';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { CountedTitle } from './counted-title';
import { type ConnectionTone, StatusGlyph } from './plugin-status';

/**
 * Two minutes.
 */
const RECONNECT_TIMEOUT_MS = 120_000;

/** The accounts of one service. */
export function MultiInstanceAccounts({ entry }: { entry: CatalogEntry }) {
  const { instances } = entry;
  // Without accounts, not even the title is shown.
  if (instances.length === 0) return null;
  return (
    <div>
      <CountedTitle count={instances.length}>Accounts</CountedTitle>
      <div className="flex flex-wrap gap-2">
        {instances.map(({ slug, label }) => (
          <InstanceChip key={slug} entry={entry} slug={slug} label={label} />
        ))}
      </div>
    </div>
  );
}

interface InstanceChipProps {
  /** The service that the account belongs to. */
  entry: CatalogEntry;
  /**
   * The account's own slug, not that of the service. Tests are stored under it.
   */
  slug: string;
  /**
   * If null, the slug is shown instead.
   */
  label: string | null;
}

function InstanceChip({ entry, slug, label }: InstanceChipProps) {
  const session = useSessionStore();
  const test = useVornStore((state) => state.catalogTest.get(slug));
  const isTesting = useVornStore((state) => state.catalogTesting.has(slug));
  const [isReconnecting, awaitReconnect] = useReconnecting(isTesting);
  const { contextMenu, showContextMenu, hideContextMenu } = useContextMenu();
  // An account without a result counts as being checked, not as broken. `!test` also lets
  // TypeScript know that `test` exists where `connected` is read below.
  const isChecking = isTesting || isReconnecting || !test;
  const tone: ConnectionTone = isChecking ? 'checking' : test.connected ? 'ok' : 'bad';

  const showActions = (event: MouseEvent) => {
    // The actions take a catalog entry. Replacing the slug directs them at this account, while the
    // rest, such as `authMode`, stays that of the service.
    const account = { ...entry, slug };
    // Read on click, so the chip needn't subscribe to the actions.
    const { testIntegration, reconnectIntegration, disconnectIntegration } = session.getState();
    const reconnect = async () => {
      // Comes before the request, so the chip shows "checking" while that is still running. If the
      // request fails, the time limit ends this state.
      awaitReconnect();
      await openConnectFlow(await reconnectIntegration(account), slug);
    };
    const items: ContextMenuItem[] = [
      { label: 'Test connection', icon: <RotateCw size={14} />, onClick: () => void testIntegration(account) },
    ];
    // Signing in again is offered only when the last test failed and the service uses OAuth. While
    // a test runs, the tone is "checking" and the item is absent.
    if (tone === 'bad' && entry.authMode === 'oauth') {
      items.push({ label: 'Reconnect', icon: <RefreshCcw size={14} />, onClick: () => void reconnect() });
    }
    items.push({
      label: 'Disconnect',
      icon: <Trash2 size={14} />,
      danger: true,
      onClick: () => void disconnectIntegration(account),
    });
    showContextMenu(event, items);
  };
  return (
    <span className="border-line bg-surface-hover text-normal text-primary h-row flex max-w-full items-center gap-2 rounded-full border pr-1 pl-3">
      <StatusGlyph tone={tone} />
      <span className="truncate">{label ?? slug}</span>
      <IconButton
        icon={Ellipsis}
        size="small"
        variant={contextMenu ? 'active' : 'ghost'}
        aria-label="Account actions"
        onClick={showActions}
      />
      {contextMenu && <ContextMenu {...contextMenu} onClose={hideContextMenu} />}
    </span>
  );
}

/**
 * Returns whether the user is signing in to the account again, and a function to call when that begins. It ends with
 * the next test, or after a while: most people who give up just close the page in their browser.
 */
function useReconnecting(isTesting: boolean): [boolean, () => void] {
  const [isReconnecting, setIsReconnecting] = useState(false);
  useEffect(() => {
    // From here on the running test itself keeps the tone at "checking", so the old result doesn't
    // show in between.
    if (isTesting) setIsReconnecting(false);
  }, [isTesting]);
  useEffect(() => {
    if (!isReconnecting) return;
    const timer = setTimeout(() => setIsReconnecting(false), RECONNECT_TIMEOUT_MS);
    // Stops the timer when a test ends the wait early or the chip disappears. Calling the function
    // again during the wait doesn't extend it, since the state stays true and the effect doesn't
    // run again.
    return () => clearTimeout(timer);
  }, [isReconnecting]);
  return [isReconnecting, () => setIsReconnecting(true)];
}
