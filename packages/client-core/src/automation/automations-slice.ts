import type { VAutomation } from '@vorn/gateway-api/automations';
import type { Slice } from '../store/vorn-state';

export interface AutomationsSlice {
  automations: readonly VAutomation[];
  upsertAutomation(automation: VAutomation): void;
  /** For good: no late news brings it back. */
  removeAutomation(automationId: string): void;
  fetchAutomationsForThread(threadId: string): Promise<void>;
  cancelAutomation(automationId: string): Promise<void>;
  resetAutomationsRuntime(): void;
}

export const createAutomationsSlice: Slice<AutomationsSlice> = () => () => ({}) as AutomationsSlice;
