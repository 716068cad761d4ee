import type { CatalogEntry, TestResult } from '@vorn/gateway-api/integrations';
import { Key, Plus, RotateCw, X } from 'lucide-react';
import type { ComponentProps } from 'react';
import { IntegrationIcon } from '../../brands/integration-icon';
import { IconButton } from '../../components/ui/controls/icon-button';
import { STATUS_DOT_CLASS } from '../../components/ui/dot';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { useDeferredLoading } from '../../components/ui/motion/loading';
import { openUrl } from '../../components/ui/open-url';
import { type ConnectionTone, statusLabel } from './plugin-status';

const CANCEL_DELAY_MS = 5000;
/** The page on which users choose which repositories the service may see. */
const GITHUB_INSTALL_URL = `${__GITHUB_SITE__}/apps/vorn-github-mcp/installations/new`;

const TONE_DOT_CLASS: Record<ConnectionTone, string> = {
  none: STATUS_DOT_CLASS.neutral,
  checking: STATUS_DOT_CLASS.neutral,
  bad: STATUS_DOT_CLASS.error,
  ok: STATUS_DOT_CLASS.success,
};

const TEXT_BUTTON =
  'h-card-header rounded-large text-medium duration-hover flex items-center border px-3.5 font-medium transition aria-disabled:pointer-events-none aria-disabled:opacity-50';
const PRIMARY_BUTTON = `${TEXT_BUTTON} border-transparent bg-button text-on-button hover:opacity-85`;
const SECONDARY_BUTTON = `${TEXT_BUTTON} border-line text-primary hover:bg-surface-hover hover:text-highlight`;

interface PluginHeaderProps {
  titleId?: string;
  entry: CatalogEntry;
  tone: ConnectionTone;
  /** The latest finished test. */
  test: TestResult | undefined;
  isTesting: boolean;
  /** Whether the user is signing in, in their browser. */
  isConnecting: boolean;
  /** Whether the connection is about to be renewed or ended. */
  isBusy: boolean;
  onConnect(): void;
  /** Called when the user gives up signing in. */
  onCancel(): void;
  onReconnect(): void;
  onTest(): void;
  onDisconnect(): void;
}

/** A plug-in's name, the state of its connection, and the buttons for it. */
export function PluginHeader(props: PluginHeaderProps) {
  const { titleId, entry, tone, test } = props;
  return (
    <header className="flex items-center gap-4 pb-1">
      <IntegrationIcon slug={entry.slug} size={80} />
      <div className="grid min-w-0 flex-1 grid-cols-1">
        <h2 id={titleId} className="text-largest text-highlight truncate font-medium">
          {entry.displayName}
        </h2>
        <p role="status" className="text-normal text-faint flex min-w-0 items-center gap-2 pt-0.5">
          <span className={`size-2.5 shrink-0 rounded-full ${TONE_DOT_CLASS[tone]}`} />
          <span className="truncate">{statusLabel(entry, tone, test)}</span>
        </p>
      </div>
      <div className="flex shrink-0 items-center gap-2">
        <Actions {...props} />
      </div>
    </header>
  );
}

/** The buttons for a connection. The main one keeps the focus while others come and go beside it. */
function Actions({ entry, tone, isTesting, isConnecting, isBusy, ...actions }: PluginHeaderProps) {
  const isConnected = entry.connected && !entry.multiInstance;
  const canCancel = useDeferredLoading(isConnecting, CANCEL_DELAY_MS);
  const canReconnect = tone === 'bad' && entry.authMode === 'oauth';
  return (
    <>
      {isConnected && entry.slug === 'github' && entry.source === 'catalog' && (
        <ToolButton icon={Key} label="Manage repo access" onClick={() => openUrl(GITHUB_INSTALL_URL)} />
      )}
      <button
        type="button"
        {...(isConnected ? whileEnabled(isBusy, actions.onDisconnect) : whileEnabled(isConnecting, actions.onConnect))}
        className={isConnected ? SECONDARY_BUTTON : PRIMARY_BUTTON}
      >
        {isConnected ? removalLabel(entry) : <ConnectLabel entry={entry} isConnecting={isConnecting} />}
      </button>
      {!isConnected && canCancel && <ToolButton icon={X} label="Cancel" onClick={actions.onCancel} />}
      {isConnected &&
        (canReconnect ? (
          <button type="button" {...whileEnabled(isBusy, actions.onReconnect)} className={PRIMARY_BUTTON}>
            Reconnect
          </button>
        ) : (
          <ToolButton icon={RotateCw} label="Test connection" disabled={isTesting} onClick={actions.onTest} />
        ))}
    </>
  );
}

/**
 * Returns the label of the button that ends the connection. For the user's own servers it says "Remove", since they
 * also disappear from the catalog.
 */
export const removalLabel = ({ source }: CatalogEntry) => (source === 'custom' ? 'Remove' : 'Disconnect');

/** The label for connecting, always as wide as its longest text. */
const ConnectLabel = ({ entry, isConnecting }: { entry: CatalogEntry; isConnecting: boolean }) => (
  <span className="grid justify-items-center *:[grid-area:1/1]">
    <span className={isConnecting ? '' : 'invisible'}>Connecting…</span>
    <span className={`flex items-center gap-2 ${isConnecting ? 'invisible' : ''}`}>
      {entry.multiInstance && entry.instances.length > 0 ? (
        <>
          <Plus size={14} /> Add account
        </>
      ) : (
        'Connect'
      )}
    </span>
  </span>
);

interface ToolButtonProps extends Pick<ComponentProps<typeof IconButton>, 'icon'> {
  label: string;
  disabled?: boolean;
  onClick(): void;
}

const ToolButton = ({ icon, label, disabled = false, onClick }: ToolButtonProps) => (
  <Tooltip message={label}>
    <IconButton
      icon={icon}
      size="large"
      aria-label={label}
      {...whileEnabled(disabled, onClick)}
      className="aria-disabled:pointer-events-none aria-disabled:opacity-50"
    />
  </Tooltip>
);

/** Disables a button for a moment with `aria-disabled`. With `disabled`, the browser would take the focus from it. */
const whileEnabled = (isDisabled: boolean, onClick: () => void) => ({
  'aria-disabled': isDisabled || undefined,
  onClick: isDisabled ? undefined : onClick,
});
