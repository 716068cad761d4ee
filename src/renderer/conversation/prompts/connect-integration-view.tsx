import type { PendingPrompt } from '@vorn/client-core/prompts/pending-prompt';
import { integrations } from '@vorn/gateway-api/integrations';
import { useRef, useState } from 'react';
import { colorIntegrationLogoFor } from '../../brands/integration-brands';
import { McpLogo } from '../../brands/mcp-logo';
import { isBare, isControlFocused, isNothingFocused, isWriting } from '../../keys/focused';
import { useWindowKeys } from '../../keys/use-window-keys';
import { useStore } from '../../store/app-store';
import { openConnectFlow } from '../../store/integrations/connect-flow';
import { useSessionRuntime } from '../../store/session/session-scope';
import { ApprovalBox, ApprovalCard, MetaRow, MonoValue } from './approval-card';
import type { PromptViewProps } from './prompt-view';

type ConnectPrompt = Extract<PendingPrompt, { kind: 'integration_connect' }>;

/**
 * Asks the user to connect a service that the agent needs. They sign in in the browser; `followConnectFlows` hears when
 * that has ended.
 */
export function ConnectIntegrationView({ prompt, isActive }: PromptViewProps<ConnectPrompt>) {
  const { threadId, promptId, content, connecting } = prompt;
  const { slug, kind, display_name: name, auth_mode: authMode, url } = content;
  const { store, http } = useSessionRuntime();
  const [isBusy, setIsBusy] = useState(false);
  const isStarting = useRef(false);

  const connect = async () => {
    if (isStarting.current || connecting) return;
    const { notifyError } = useStore.getState();
    if (kind === 'custom' && !url) {
      const error = new Error(`connect_integration: custom prompt for ${name} is missing a URL`);
      notifyError('connectIntegration', error, `Can't connect ${name} — no server URL was provided`);
      return;
    }
    isStarting.current = true;
    setIsBusy(true);
    try {
      const started =
        kind === 'custom' && url
          ? await integrations.oauthStartCustom(http, { name, url })
          : await integrations.oauthStartCatalog(http, slug);
      const isOpen = store.getState().pendingPromptsByThread.get(threadId)?.promptId === promptId;
      if (!isOpen) return; // declined meanwhile, or settled by another window
      store.getState().markConnectIntegrationConnecting(threadId);
      void openConnectFlow(started);
    } catch (error) {
      notifyError('connectIntegration', error, 'Could not start the connection');
    } finally {
      isStarting.current = false;
      setIsBusy(false);
    }
  };
  const decline = () => void store.getState().respondToConnectIntegration(threadId, 'cancelled');

  useWindowKeys(
    'prompt',
    (event) => {
      const { key } = event;
      if (isWriting()) return false;
      if (key === 'Escape') decline();
      else if (isControlFocused() || event.repeat || !isBare(event)) return false;
      else if (key === '1' || (key === 'Enter' && isNothingFocused())) void connect();
      else return false;
      return true;
    },
    { enabled: isActive },
  );

  // A custom server can have any name, so only services of the catalog get the logo that people trust.
  const Logo = (kind === 'catalog' && colorIntegrationLogoFor(slug)) || McpLogo;
  return (
    <ApprovalCard
      logo={<Logo size={14} />}
      title={`Connect to ${name}?`}
      allowLabel={connecting ? 'Waiting…' : `Connect ${name}`}
      onAllow={() => void connect()}
      onDeny={decline}
      isAllowSelected={isBusy || connecting}
    >
      <ApprovalBox>
        <MetaRow label="Method">{authMode === 'static_headers' ? 'API key' : 'OAuth'}</MetaRow>
        <MetaRow label="Type">{kind === 'custom' ? 'Custom MCP server' : 'Catalog'}</MetaRow>
        {kind === 'custom' && url && (
          <MetaRow label="Server">
            <MonoValue>{url}</MonoValue>
          </MetaRow>
        )}
      </ApprovalBox>
    </ApprovalCard>
  );
}
