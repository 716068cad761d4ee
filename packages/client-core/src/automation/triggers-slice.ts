import type { VTrigger } from '@vorn/gateway-api/triggers';
import type { Slice } from '../store/vorn-state';

export interface TriggersSlice {
  /** The armed ones. */
  triggers: readonly VTrigger[];
  /** Those that ended lately, the latest last: a view of a timer goes on showing it. */
  terminalTriggers: readonly VTrigger[];
  upsertTrigger(trigger: VTrigger): void;
  fetchTriggersForThread(threadId: string): Promise<void>;
  cancelTrigger(triggerId: string): Promise<void>;
  resetTriggersRuntime(): void;
}

export const createTriggersSlice: Slice<TriggersSlice> = () => () => ({}) as TriggersSlice;
