/*
 * Provides fixed data with which tool rows can be drawn without a real thread: a scope with two
 * devices, and calls that have succeeded unless told otherwise. The calls point at the device id
 * `laptop`, so that id has to stay the same in both places.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import type { ReactNode } from 'react';
import { ToolScopeContext } from './tool-scope';

const device = (deviceId: string, friendlyName: string, kind: 'laptop' | 'server') => ({
  deviceId,
  slug: deviceId,
  friendlyName,
  hostname: deviceId,
  kind,
});

const scope = {
  threadId: 'sample',
  compactTerminal: false,
  lookup: {
    devices: [device('laptop', "Ada's laptop", 'laptop'), device('server', 'Harbour server', 'server')],
    models: [],
    threadModelId: 'Ouzel 3',
  },
  toConnector: (slug: string) => slug,
  openInPanel() {},
};

/** What tool rows know of a thread, for the gallery and tests. */
export const SampleToolScope = ({ children }: { children: ReactNode }) => (
  <ToolScopeContext value={scope}>{children}</ToolScopeContext>
);

/**
 * Shared by all calls made in this module, so that their ids differ and can serve as keys.
 */
let calls = 0;

/** Returns a call that has succeeded on the laptop. `rest` replaces any of its fields. */
export const sampleCall = (
  name: string,
  args: ToolCallInfo['args'] = {},
  rest: Partial<ToolCallInfo> = {},
): ToolCallInfo => ({
  name,
  toolUseId: `call ${++calls}`,
  args,
  status: 'completed',
  result: 'Done.',
  isError: false,
  outcome: 'success',
  target: { type: 'single', device_id: 'laptop' },
  modelId: null,
  dispatchedAt: '2026-05-21T09:41:00Z',
  completedAt: '2026-05-21T09:41:04Z',
  ...rest,
});

/**
 * Result and outcome are cleared too, because the defaults they replace describe a call that has
 * ended.
 */
export const running = { status: 'running', result: null, outcome: null } as const;
export const failed = { isError: true, outcome: 'error' } as const;
