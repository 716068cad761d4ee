import { triggers, type VTrigger } from '@vorn/gateway-api/triggers';
import type { Slice } from '../store/vorn-state';
import { createSeededRows } from './seeded-rows';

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

const TERMINAL_TRIGGERS_KEPT = 32;

export const createTriggersSlice: Slice<TriggersSlice> = (context) => (set, get) => {
  const { ports, events } = context;
  const rows = createSeededRows<VTrigger>(context, get, {
    label: 'fetchTriggersForThread',
    isLive: isArmed,
    onRows: (triggers) => set({ triggers }),
  });

  return {
    triggers: [],
    terminalTriggers: [],

    upsertTrigger(trigger) {
      const { terminalTriggers } = get();
      const known = terminalTriggers.find(({ id }) => id === trigger.id);
      if (!isArmed(trigger) && !(known && known.updatedAt >= trigger.updatedAt)) {
        const others = terminalTriggers.filter((other) => other !== known);
        set({ terminalTriggers: [...others, trigger].slice(-TERMINAL_TRIGGERS_KEPT) });
      }
      rows.push(trigger);
    },

    fetchTriggersForThread: (threadId) => rows.seed(threadId, () => triggers.list(ports.http, { threadId })),

    async cancelTrigger(triggerId) {
      try {
        get().upsertTrigger(await triggers.cancel(ports.http, triggerId));
      } catch (error) {
        events.emit('opFailed', { op: 'cancelTrigger', message: 'Failed to cancel timer', error });
      }
    },

    resetTriggersRuntime() {
      rows.reset();
      set({ terminalTriggers: [] });
    },
  };
};

function isArmed({ status }: VTrigger) {
  return status === 'armed';
}
