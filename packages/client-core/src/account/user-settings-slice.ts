import { abortError } from '@vorn/gateway-api/abort';
import { type ModelOption, models } from '@vorn/gateway-api/models';
import type { SubagentSelection, UserSettings, UserSettingsPatch } from '@vorn/gateway-api/settings';
import { ConfirmedValues } from '../store/confirmed-values';
import { isSameData } from '../store/same-data';
import { takeTurns } from '../store/take-turns';
import type { Slice } from '../store/vorn-store';
import { joinTexts } from '../text/join-texts';

/** The models, and the settings that follow the user to every device. A change shows at once. */
export interface UserSettingsSlice {
  availableModels: ModelOption[];
  /** Null leaves the choice to the service. */
  defaultModelId: string | null;
  subagentSelection: SubagentSelection | null;
  /** The models that the model picker leaves out. */
  hiddenModelIds: string[];
  bypassQuota: boolean;
  shareUsageData: boolean;
  /** What the agent is told in every thread. */
  globalInstructions: string | null;
  timezone: string | null;
  lastSeenChangelogAt: string | null;
  /** This and the next one return whether the service has answered. */
  fetchModels(): Promise<boolean>;
  fetchUserSettings(): Promise<boolean>;
  setDefaultModel(modelId: string | null): Promise<void>;
  /** Returns whether the service has saved it. */
  setSubagentSelection(selection: SubagentSelection | null): Promise<boolean>;
  setShareUsageData(share: boolean): Promise<void>;
  /**
   * Returns whether the service has saved it. The text is merged with what has been written elsewhere since its writer
   * began; `known` has the versions on which it may be based.
   */
  setGlobalInstructions(text: string | null, known?: readonly string[]): Promise<boolean>;
  markChangelogSeen(): Promise<void>;
  setModelHidden(modelId: string, hidden: boolean): Promise<void>;
  resetUserSettingsRuntime(): void;
}

/** Settings that the user can change in this client. A change that the service doesn't accept is undone on the screen. */
const CHOICES = [
  'defaultModelId',
  'subagentSelection',
  'shareUsageData',
  'globalInstructions',
  'lastSeenChangelogAt',
] as const;
type Choice = (typeof CHOICES)[number];

const SAVE_FAILED = 'Failed to save settings';

export const createUserSettingsSlice: Slice<UserSettingsSlice> = ({ ports, events, clock }) => {
  const choices = new ConfirmedValues<UserSettingsSlice[Choice]>();
  /** Whether each model is hidden. */
  const hiding = new ConfirmedValues<boolean>();
  const takeTurn = takeTurns(clock);
  let isProvisioning = false;
  let isOver = false;

  /** Sends one settings request at a time: the latest choice then arrives last, and answers include all earlier ones. */
  const inTurn = <Answer>(request: () => Promise<Answer>) =>
    takeTurn(() => {
      // An ended session sends nothing more: the next one may be another user's, or at another gateway.
      if (isOver) throw abortError();
      return request();
    });

  const save = (patch: UserSettingsPatch) => inTurn(() => models.updateSettings(ports.http, patch));

  return (set, get) => {
    /** Returns whether the service has saved the change, and reports a failure. */
    function isTaken(op: string, edit: Promise<void>, message = SAVE_FAILED, isHeld = true): Promise<boolean> {
      const taken = edit.then(
        () => true,
        (error) => {
          events.emit('opFailed', { op, message, error });
          return false;
        },
      );
      if (isHeld) ports.holdWindowFor?.(taken);
      return taken;
    }

    /** `send` resolves to the value that the service has afterwards. */
    const choose = <Key extends Choice>(
      key: Key,
      to: UserSettingsSlice[Key],
      send: () => Promise<UserSettingsSlice[Key]>,
    ) => choices.edit(key, { from: get()[key], to, show: (shown) => set({ [key]: shown }), send });

    const showHidden = (modelId: string, isHidden: boolean) =>
      set(({ hiddenModelIds }) =>
        hiddenModelIds.includes(modelId) === isHidden
          ? {}
          : { hiddenModelIds: withModel(hiddenModelIds, modelId, isHidden) },
      );

    async function provisionWorker() {
      if (isProvisioning || isOver) return;
      isProvisioning = true;
      try {
        await get().createWorkerDevice();
        await save({ hasCompletedOnboarding: true });
      } catch (error) {
        ports.onHttpError('provisionWorker', error);
      } finally {
        isProvisioning = false;
      }
    }

    async function reportTimezone(timezone: string) {
      try {
        await save({ timezone });
      } catch (error) {
        ports.onHttpError('reportTimezone', error);
      }
    }

    return {
      availableModels: [],
      defaultModelId: null,
      subagentSelection: null,
      hiddenModelIds: [],
      bypassQuota: false,
      shareUsageData: true,
      globalInstructions: null,
      timezone: null,
      lastSeenChangelogAt: null,

      async fetchModels() {
        try {
          const fetched = await models.list(ports.http);
          set(({ availableModels }) => (isSameData(fetched, availableModels) ? {} : { availableModels: fetched }));
          return true;
        } catch (error) {
          ports.onHttpError('fetchModels', error);
          return false;
        }
      },

      async fetchUserSettings() {
        let settings: UserSettings;
        try {
          settings = await inTurn(() => models.getSettings(ports.http));
        } catch (error) {
          ports.onHttpError('fetchUserSettings', error);
          return false;
        }
        const localTimezone = knownTimezone(Intl.DateTimeFormat().resolvedOptions().timeZone);
        const { hiddenModelIds } = get();
        const stored = { ...settings, defaultModelId: settings.modelId };
        // If the service has no model for subagents, the one that was chosen here stays.
        const told = CHOICES.filter((key) => key !== 'subagentSelection' || stored[key]);
        const known = new Set([...settings.hiddenModels, ...hiddenModelIds]);
        const hidden = [...known].filter((id) => hiding.receive(id, settings.hiddenModels.includes(id)));
        set({
          ...Object.fromEntries(told.map((key) => [key, choices.receive(key, stored[key])])),
          hiddenModelIds: isSameData(hidden, hiddenModelIds) ? hiddenModelIds : hidden,
          bypassQuota: settings.bypassQuota,
          timezone: localTimezone || knownTimezone(settings.timezone),
        });
        events.emit('userSettingsSynced', { hasCompletedOnboarding: settings.hasCompletedOnboarding });
        if (!settings.hasCompletedOnboarding) void provisionWorker();
        if (localTimezone && localTimezone !== settings.timezone) void reportTimezone(localTimezone);
        return true;
      },

      async setDefaultModel(modelId) {
        if (modelId === get().defaultModelId) return;
        const edit = choose('defaultModelId', modelId, () => save({ modelId }).then(() => modelId));
        await isTaken('setDefaultModel', edit, 'Failed to save default model');
      },

      setSubagentSelection(subagentSelection) {
        const send = () => save({ subagentSelection }).then(() => subagentSelection);
        return isTaken('setSubagentSelection', choose('subagentSelection', subagentSelection, send));
      },

      async setShareUsageData(shareUsageData) {
        const send = () => save({ shareUsageData }).then(() => shareUsageData);
        await isTaken('setShareUsageData', choose('shareUsageData', shareUsageData, send));
      },

      setGlobalInstructions(text, known = [get().globalInstructions ?? '']) {
        const send = async () => {
          const stored = await inTurn(() => models.getSettings(ports.http));
          const joined = joinTexts(text ?? '', stored.globalInstructions ?? '', known);
          const globalInstructions = joined.trim() ? joined : null;
          await save({ globalInstructions });
          return globalInstructions;
        };
        return isTaken('setGlobalInstructions', choose('globalInstructions', text, send), SAVE_FAILED, false);
      },

      async markChangelogSeen() {
        const seenAt = new Date(clock.now()).toISOString();
        const send = () => save({ markChangelogSeen: true }).then(() => seenAt);
        await isTaken('markChangelogSeen', choose('lastSeenChangelogAt', seenAt, send));
      },

      async setModelHidden(modelId, isHidden) {
        const wasHidden = get().hiddenModelIds.includes(modelId);
        if (wasHidden === isHidden) return;
        const edit = hiding.edit(modelId, {
          from: wasHidden,
          to: isHidden,
          show: (shown) => showHidden(modelId, shown),
          async send() {
            await inTurn(() => models.updateSettings(ports.http, { hiddenModels: get().hiddenModelIds }));
            return isHidden;
          },
        });
        await isTaken('setModelHidden', edit);
      },

      resetUserSettingsRuntime() {
        isOver = true;
      },
    };
  };
};

function withModel(hidden: readonly string[], modelId: string, isHidden: boolean): string[] {
  const others = hidden.filter((id) => id !== modelId);
  return isHidden ? [...others, modelId] : others;
}

/** A browser calls its own time zone so if it doesn't know the machine's, and then gives no dates in it. */
const knownTimezone = (name: string | null) => (name === 'Etc/Unknown' ? null : name);
