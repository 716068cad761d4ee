import { triggers, type VTrigger } from '@vorn/gateway-api/triggers';
import type { Slice } from '../store/vorn-store';
import { createSeededRows } from './seeded-rows';

export interface TriggersSlice {
  /** The triggers that are armed. */
  triggers: readonly VTrigger[];
  /** The threads whose triggers have been fetched. */
  triggersSynced: ReadonlySet<string>;
  /** The timers that ended recently, the latest last. Views that were showing one still need it. */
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
    onSynced: (triggersSynced) => set({ triggersSynced }),
  });

  /** Remembers timers that have ended. If pushes arrive out of order, the latest one counts. */
  function rememberEnded(triggers: readonly VTrigger[]) {
    const { terminalTriggers } = get();
    const ended = new Map(terminalTriggers.map((trigger) => [trigger.id, trigger]));
    const news = triggers.filter(
      (trigger) =>
        trigger.kind === 'timer' && !isArmed(trigger) && trigger.updatedAt > (ended.get(trigger.id)?.updatedAt ?? ''),
    );
    if (news.length === 0) return;
    for (const trigger of news) ended.set(trigger.id, trigger);
    const latestLast = [...ended.values()].sort(
      (a, b) => Number(a.updatedAt > b.updatedAt) - Number(a.updatedAt < b.updatedAt),
    );
    set({ terminalTriggers: latestLast.slice(-TERMINAL_TRIGGERS_KEPT) });
  }

  return {
    triggers: [],
    triggersSynced: new Set(),
    terminalTriggers: [],

    upsertTrigger(trigger) {
      rememberEnded([trigger]);
      rows.push(trigger);
    },

    fetchTriggersForThread: (threadId) =>
      rows.seed(threadId, async () => {
        const fetched = await triggers.list(ports.http, { threadId });
        rememberEnded(fetched);
        return fetched;
      }),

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

/** The timers of the workspace's threads that are still to go off, the soonest first. */
export function upcomingTimersForWorkspace(
  triggers: readonly VTrigger[],
  memberIds: ReadonlySet<string>,
  nowMs: number,
) {
  return triggers
    .filter((trigger) => memberIds.has(trigger.threadId) && trigger.kind === 'timer' && dueAt(trigger) > nowMs)
    .sort((a, b) => dueAt(a) - dueAt(b));
}

export function upcomingTimersForThread(triggers: readonly VTrigger[], threadId: string, nowMs: number) {
  return upcomingTimersForWorkspace(triggers, new Set([threadId]), nowMs);
}

/** Returns NaN for a trigger without a deadline. */
function dueAt({ deadline }: VTrigger) {
  return Date.parse(deadline ?? '');
}

function isArmed({ status }: VTrigger) {
  return status === 'armed';
}
