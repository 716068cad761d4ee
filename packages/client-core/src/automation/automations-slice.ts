import { automations, type VAutomation } from '@vorn/gateway-api/automations';
import type { Slice } from '../store/vorn-store';
import { createSeededRows } from './seeded-rows';

export interface AutomationsSlice {
  automations: readonly VAutomation[];
  /** The threads whose automations have been fetched. */
  automationsSynced: ReadonlySet<string>;
  upsertAutomation(automation: VAutomation): void;
  /** Removes the automation for good: late pushes don't bring it back. */
  removeAutomation(automationId: string): void;
  fetchAutomationsForThread(threadId: string): Promise<void>;
  cancelAutomation(automationId: string): Promise<void>;
  resetAutomationsRuntime(): void;
}

export const createAutomationsSlice: Slice<AutomationsSlice> = (context) => (set, get) => {
  const { ports, events } = context;
  const rows = createSeededRows<VAutomation>(context, get, {
    label: 'fetchAutomationsForThread',
    scopeOf: ({ threadId }) => threadId,
    onRows: (automations) => set({ automations }),
    onSynced: (automationsSynced) => set({ automationsSynced }),
  });

  return {
    automations: [],
    automationsSynced: new Set(),
    upsertAutomation: rows.push,
    removeAutomation: rows.remove,
    fetchAutomationsForThread: (threadId) =>
      rows.seed(threadId, () => automations.list(ports.http, { threadId }), threadId),

    async cancelAutomation(automationId) {
      try {
        await automations.cancel(ports.http, automationId);
        rows.remove(automationId);
      } catch (error) {
        events.emit('opFailed', { op: 'cancelAutomation', message: 'Failed to stop automation', error });
      }
    },

    resetAutomationsRuntime: rows.reset,
  };
};

/** Returns the automations of the workspace's threads: first those that are running, then the others by their next run. */
export function automationsForWorkspace(automations: readonly VAutomation[], memberIds: ReadonlySet<string>) {
  return automations
    .filter(({ threadId }) => memberIds.has(threadId))
    .sort((a, b) => Number(isRunning(b)) - Number(isRunning(a)) || dueAt(a) - dueAt(b));
}

export function upcomingAutomationsForThread(automations: readonly VAutomation[], threadId: string, nowMs: number) {
  return automations
    .filter((automation) => automation.threadId === threadId && automation.nextRunAt && dueAt(automation) > nowMs)
    .sort((a, b) => dueAt(a) - dueAt(b));
}

function isRunning({ runningJobHandle }: VAutomation) {
  return runningJobHandle !== null;
}

function dueAt({ nextRunAt }: VAutomation) {
  return nextRunAt === null ? Number.MAX_VALUE : Date.parse(nextRunAt);
}
