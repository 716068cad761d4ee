import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import type { VDevice } from '@vorn/gateway-api/devices';
import type { ModelOption } from '@vorn/gateway-api/models';
import { type DeviceKind, deviceKindFor } from '@vorn/toolbox-protocol/device-display';
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { useStore } from '../store/app-store';
import { useVornStore } from '../store/session/session-scope';
import type { SidePanelContent } from '../store/side-panel/side-panel-content';
import { useStableSelector } from '../store/stable-selector';

/** A device as tool rows name it. */
export interface KnownDevice extends Pick<VDevice, 'deviceId' | 'slug' | 'friendlyName' | 'hostname'> {
  kind: DeviceKind;
}

export interface ProvenanceLookup {
  devices: readonly KnownDevice[];
  models: readonly ModelOption[];
  threadModelId: string | null;
}

/**
 * What tool rows show besides their call. A transcript has thousands of rows, and each subscription is asked at every
 * change of a store. So the transcript subscribes once for all of them.
 */
interface ToolScopeValue {
  threadId: string;
  /** Whether terminal calls are lines instead of cards. */
  compactTerminal: boolean;
  lookup: ProvenanceLookup;
  /** Returns the slug of the service. Several accounts of one service have different slugs. */
  toConnector(slug: string): string;
  openInPanel(content: SidePanelContent, label: string): void;
}

/** Samples and tests provide this context themselves. The application uses `ToolScope`. */
export const ToolScopeContext = createContext<ToolScopeValue | null>(null);

export function useToolScope(): ToolScopeValue {
  const scope = useContext(ToolScopeContext);
  if (!scope) throw new Error('A tool row was drawn outside of a transcript.');
  return scope;
}

interface ToolScopeProps {
  threadId: string;
  /** The thread in whose side panel things open. */
  panelThreadId?: string;
  children: ReactNode;
}

/** Surrounds the rows of a thread. */
export function ToolScope({ threadId, panelThreadId = threadId, children }: ToolScopeProps) {
  const compactTerminal = useStore((state) => state.compactTerminalCalls);
  const devices = useVornStore(useStableSelector((state) => state.devices.map(knownDevice)));
  const models = useVornStore((state) => state.availableModels);
  const threadModelId = useVornStore((state) => findThreadById(state, threadId)?.modelId ?? null);
  const connectorTypes = useVornStore((state) => state.connectorTypeBySlug);
  const lookup = useMemo(() => ({ devices, models, threadModelId }), [devices, models, threadModelId]);
  const scope = useMemo(
    () => ({
      threadId,
      compactTerminal,
      lookup,
      toConnector: (slug: string) => connectorTypes.get(slug) ?? slug,
      openInPanel: (content: SidePanelContent, label: string) =>
        void useStore.getState().revealSidePanelTab(panelThreadId, content, label),
    }),
    [threadId, panelThreadId, compactTerminal, lookup, connectorTypes],
  );
  return <ToolScopeContext value={scope}>{children}</ToolScopeContext>;
}

export function knownDevice(device: VDevice): KnownDevice {
  const { deviceId, slug, friendlyName, hostname } = device;
  return { deviceId, slug, friendlyName, hostname, kind: deviceKindFor(device) };
}
