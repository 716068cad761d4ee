/*
 * Keeps the model and reasoning settings chosen in each composer, and works out which model a
 * message goes to. A reasoning setting is looked up first among the choices made here, then in
 * what the composer's thread last used with that model, and last in a default. The model follows a
 * similar path in `effectiveComposerModel`: the pending choice, then the thread's or the default
 * model, and finally a check against what the plan allows. `selectComposerModelId` gathers the
 * inputs for this from the window's store and the domain store.
 */
import { planLocksAuto } from '@vorn/client-core/sending/model-choice';
import { threadReasoningPin } from '@vorn/client-core/sending/reasoning';
import { findThreadById, selectThreadModelId } from '@vorn/client-core/threads/thread-selectors';
import {
  type ComposerScope,
  reasoningKey,
  scopeFromComposerKey,
  threadIdFromComposerKey,
} from '@vorn/gateway-api/composer-key';
import type { AppSlice } from '../app-state';
import { withoutKey } from '../collections';
import { vornStore } from '../session/running-session';
import type { StoreView } from '../store-view';

type BySlot<Value> = Readonly<Record<string, Value>>;

/** The model and its reasoning that people have chosen in the composers, by composer key. */
export interface ComposerModelSlice {
  /** Null is a choice too: the service chooses the model. */
  pendingModelIdBySlot: BySlot<string | null>;
  /** By reasoning key: composers that start threads share their choices. */
  enableThinkingBySlot: BySlot<boolean>;
  reasoningEffortBySlot: BySlot<string>;
  reasoningProBySlot: BySlot<boolean>;

  /** Returns undefined when nothing was chosen. */
  pendingModelId(key: string): string | null | undefined;
  setPendingModelId(key: string, modelId: string | null): void;
  enableThinking(key: string, modelId: string | null): boolean;
  reasoningEffort(key: string, modelId: string | null): string | undefined;
  reasoningPro(key: string, modelId: string | null): boolean;
  setEnableThinking(key: string, modelId: string | null, enabled: boolean): void;
  setReasoningEffort(key: string, modelId: string | null, effort: string | undefined): void;
  setReasoningPro(key: string, modelId: string | null, pro: boolean): void;
}

/**
 * Covers the pending models alone. The three reasoning records are set up in the creator, so
 * spreading these defaults into the state again leaves them as they are.
 */
export const composerModelSessionDefaults = () => ({ pendingModelIdBySlot: {} });

export const createComposerModelSlice: AppSlice<ComposerModelSlice> = (set, get) => {
  /** Returns the reasoning that the composer's thread last used with the model. */
  const pinFor = (key: string, modelId: string | null) => {
    const threadId = threadIdFromComposerKey(key);
    // A composer without a thread has no earlier use to look up, and with a null model there is no
    // model to look it up for.
    if (threadId === null || modelId === null) return;
    return threadReasoningPin(findThreadById(vornStore().getState(), threadId), modelId);
  };

  return {
    ...composerModelSessionDefaults(),
    enableThinkingBySlot: {},
    reasoningEffortBySlot: {},
    reasoningProBySlot: {},

    pendingModelId: (key) => get().pendingModelIdBySlot[key],
    setPendingModelId: (key, modelId) =>
      set(({ pendingModelIdBySlot }) => ({ pendingModelIdBySlot: { ...pendingModelIdBySlot, [key]: modelId } })),
    // `??` passes over a missing choice but keeps a stored false. If the thread last used thinking
    // and the user has switched it off here, the result is false; with neither a choice nor a pin
    // it is false as well.
    enableThinking: (key, modelId) =>
      get().enableThinkingBySlot[reasoningKey(key, modelId)] ?? pinFor(key, modelId)?.enableThinking ?? false,
    // Has no default of its own: undefined means that neither the user nor the thread has set an
    // effort.
    reasoningEffort: (key, modelId) =>
      get().reasoningEffortBySlot[reasoningKey(key, modelId)] ?? pinFor(key, modelId)?.reasoningEffort,
    reasoningPro: (key, modelId) =>
      get().reasoningProBySlot[reasoningKey(key, modelId)] ?? pinFor(key, modelId)?.reasoningPro ?? false,
    setEnableThinking: (key, modelId, enabled) =>
      set(({ enableThinkingBySlot: bySlot }) => ({
        enableThinkingBySlot: { ...bySlot, [reasoningKey(key, modelId)]: enabled },
      })),
    setReasoningEffort: (key, modelId, effort) =>
      set(({ reasoningEffortBySlot: bySlot }) => {
        // Must be built with the same key and model as in `reasoningEffort`, or the choice would
        // not be found. Passing undefined removes the entry, so the thread's last effort applies
        // again.
        const slot = reasoningKey(key, modelId);
        return {
          reasoningEffortBySlot: effort === undefined ? withoutKey(bySlot, slot) : { ...bySlot, [slot]: effort },
        };
      }),
    setReasoningPro: (key, modelId, pro) =>
      set(({ reasoningProBySlot: bySlot }) => ({
        reasoningProBySlot: { ...bySlot, [reasoningKey(key, modelId)]: pro },
      })),
  };
};

/** Returns the model that a composer's message goes to. Null leaves the choice to the service. */
export function effectiveComposerModel(
  scope: ComposerScope,
  pendingModelId: string | null | undefined,
  defaultModelId: string | null,
  currentThreadModelId: string | null,
  autoLocked: boolean,
  pinnableModelIds: ReadonlySet<string>,
): string | null {
  const kept = scope === 'thread' ? currentThreadModelId : defaultModelId;
  // Compares with undefined instead of using `??`, because null is a choice. With a default of
  // `m1`, a pending null gives null, while a pending undefined gives `m1`.
  const modelId = pendingModelId === undefined ? kept : pendingModelId;
  // On a plan that locks the automatic choice, a model that cannot be pinned gives way to null,
  // even if it came from the thread. With `m2` as the one pinnable model, `m1` becomes null and
  // `m2` stays.
  return modelId !== null && autoLocked && !pinnableModelIds.has(modelId) ? null : modelId;
}

/** Like `effectiveComposerModel`, with everything that it needs from the two stores. `threadId` is the composer's thread. */
export function selectComposerModelId({ app, domain }: StoreView, slot: string, threadId: string | null) {
  // The scope and the pending model come from `slot`, but the thread's model comes from
  // `threadId`, so both must belong to the same composer.
  return effectiveComposerModel(
    scopeFromComposerKey(slot),
    app.pendingModelIdBySlot[slot],
    domain.defaultModelId,
    selectThreadModelId(domain, threadId),
    planLocksAuto(domain),
    new Set(domain.availableModels.flatMap(({ modelId, pinnable }) => (pinnable ? [modelId] : []))),
  );
}
