import type { ConnectResult } from '@vorn/client-core/integrations/integrations-slice';
import type { CatalogEntry } from '@vorn/gateway-api/integrations';
import { useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { ConfirmModal } from '../../components/ui/dialogs/confirm-modal';
import { Modal } from '../../components/ui/dialogs/modal';
import { openConnectFlow } from '../../store/integrations/connect-flow';
import { probeUntested } from '../../store/integrations/probe-entry';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { CustomServerDemo } from './demos/custom-server-demo';
import { PluginGallery } from './demos/plugin-gallery';
import { MultiInstanceAccounts } from './multi-instance-accounts';
import { PluginDescription } from './plugin-description';
import { PluginHeader, removalLabel } from './plugin-header';
import type { ConnectionTone } from './plugin-status';
import { PluginToolsList } from './plugin-tools-list';

interface PluginModalProps {
  entry: CatalogEntry;
  tone: ConnectionTone;
  onClose(): void;
}

/** Everything about one service or server: its connection, its accounts, and what the agent can do with it. */
export function PluginModal({ entry, tone, onClose }: PluginModalProps) {
  const { slug, displayName, description, source, multiInstance, instances, url } = entry;
  const session = useSessionStore();
  const test = useVornStore((state) => state.catalogTest.get(slug));
  const isTesting = useVornStore((state) => state.catalogTesting.has(slug));
  const isConnecting = useVornStore((state) => state.connectingSlugs.has(slug));
  const [isBusy, setIsBusy] = useState(false);
  const [isConfirming, setIsConfirming] = useState(false);
  const titleId = useId();
  const content = useRef<HTMLDivElement>(null);
  useKeptFocus(content);

  const connections = [slug, ...instances.map((account) => account.slug)].join('|');
  // biome-ignore lint/correctness/useExhaustiveDependencies: the names of the connections tell whether one has come
  useEffect(() => probeUntested(session.getState(), entry), [session, connections]);

  const signIn = async (start: () => Promise<ConnectResult>) => {
    setIsBusy(true);
    await openConnectFlow(await start(), slug);
    setIsBusy(false);
  };
  const disconnect = async () => {
    setIsConfirming(false);
    setIsBusy(true);
    await session.getState().disconnectIntegration(entry);
    onClose();
  };

  const isCustom = source === 'custom';
  const toolNames = test?.toolNames.length ? test.toolNames : entry.toolNames;
  const total = test?.toolNames.length || Math.max(entry.toolCount, entry.toolNames.length);
  const removal = removalLabel(entry);
  return (
    <>
      <Modal width={760} padded={false} labelledBy={titleId} onClose={() => !isConfirming && onClose()}>
        <div
          ref={content}
          data-hide-scrollbar=""
          className={`scroll-mask-y flex flex-col gap-5 overflow-x-hidden overflow-y-auto p-6 *:shrink-0 ${isCustom ? 'max-h-160' : 'h-160'}`}
        >
          <PluginHeader
            titleId={titleId}
            {...{ entry, tone, test, isTesting, isConnecting, isBusy }}
            onConnect={() => signIn(() => session.getState().connectCatalog(slug))}
            onCancel={() => session.getState().clearConnecting(slug)}
            onReconnect={() => signIn(() => session.getState().reconnectIntegration(entry))}
            onTest={() => session.getState().testIntegration(entry)}
            onDisconnect={() => setIsConfirming(true)}
          />
          {multiInstance && <MultiInstanceAccounts entry={entry} />}
          {isCustom && url && <p className="text-normal text-muted truncate">{url}</p>}
          {description && <PluginDescription text={description} />}
          {!isCustom && <PluginGallery entry={entry} />}
          {isCustom && toolNames.length > 0 && <CustomServerDemo entry={entry} toolNames={toolNames} />}
          <PluginToolsList
            tools={toolNames}
            total={total}
            loading={isTesting && !test && entry.toolNames.length === 0}
          />
        </div>
      </Modal>
      {isConfirming && (
        <ConfirmModal
          title={`${removal} ${displayName}?`}
          body="The connection will be removed and its tools will no longer be available to the agent."
          confirmLabel={removal}
          onConfirm={disconnect}
          onCancel={() => setIsConfirming(false)}
        />
      )}
    </>
  );
}

/** When the button with the focus disappears, like "Cancel", the focus moves to the last button of the header. */
function useKeptFocus(content: React.RefObject<HTMLElement | null>) {
  const isOpen = useRef(false);
  useLayoutEffect(() => {
    if (isOpen.current && document.activeElement === document.body) {
      const buttons = content.current?.querySelectorAll<HTMLElement>('header button');
      buttons?.item(buttons.length - 1).focus();
    }
    isOpen.current = true;
  });
}
