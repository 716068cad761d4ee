/*
 * Resolves a call's device or pair of devices against the lookup of the surrounding tool scope,
 * again only when the call object or the lookup is replaced.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { useMemo } from 'react';
import { useToolScope } from '../tool-scope';
import { type CallProvenance, singleDeviceProvenance, transferDeviceProvenance } from './provenance';

/** Where the agent's call ran. */
export function useCallProvenance(tc: ToolCallInfo): CallProvenance {
  const { lookup } = useToolScope();
  return useMemo(
    () => ({ single: singleDeviceProvenance(tc, lookup), transfer: transferDeviceProvenance(tc, lookup) }),
    [tc, lookup],
  );
}
