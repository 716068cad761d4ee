import { abortError } from '@vorn/gateway-api/abort';
import {
  type ModelOption,
  models,
  type SubagentSelection,
  type UserSettings,
  type UserSettingsPatch,
} from '@vorn/gateway-api/models';
import { ConfirmedValues } from '../store/confirmed-values';
import { takeTurns } from '../store/turns';
import type { Slice, VornState } from '../store/vorn-store';

/** The models, and the settings that follow the user to every device. A change shows at once. */
export interface UserSettingsSlice {
  availableModels: ModelOption[];
  /** Null leaves the choice to the service. */
  defaultModelId: string | null;
  subagentSelection: SubagentSelection | null;
  /** Those that the model picker leaves out. */
  hiddenModelIds: string[];
  bypassQuota: boolean;
  shareUsageData: boolean;
  /** What the agent is told in every thread. */
  globalInstructions: string | null;
  timezone: string | null;
  lastSeenChangelogAt: string | null;
  /** Both answer whether the service could be asked. */
  fetchModels(): Promise<boolean>;
  fetchUserSettings(): Promise<boolean>;
  setDefaultModel(modelId: string | null): Promise<void>;
  setSubagentSelection(selection: SubagentSelection | null): Promise<void>;
  setShareUsageData(share: boolean): Promise<void>;
  /** Returns whether the service has it. If not, the text stays here all the same. */
  setGlobalInstructions(text: string | null): Promise<boolean>;
  markChangelogSeen(): Promise<void>;
  setModelHidden(modelId: string, hidden: boolean): Promise<void>;
  resetUserSettingsRuntime(): void;
}

/** For a model that names none, when the user chose none. */
export const DEFAULT_REASONING_EFFORT = 'medium';

/** Whether the user's plan chooses the model by itself. */
export function planLocksAuto({ user, bypassQuota }: VornState) {
  return user?.plan === 'free' && !bypassQuota && !user.isInternal;
}

export function modelIsPinnable(state: VornState, modelId: string) {
  return !planLocksAuto(state) || state.availableModels.some((model) => model.modelId === modelId && model.pinnable);
}

/** What stays as the user chose it when saving it fails, until the service says otherwise. */
type Choices = Pick<
  UserSettingsSlice,
  'subagentSelection' | 'hiddenModelIds' | 'globalInstructions' | 'lastSeenChangelogAt'
>;

export const createUserSettingsSlice: Slice<UserSettingsSlice> = ({ ports, events, clock }) => {
  const defaultModel = new ConfirmedValues<string | null>();
  const sharing = new ConfirmedValues<boolean>();
  /** Not with the service yet, whose older values don't replace them. */
  const unsaved = new Map<keyof Choices, unknown>();
  const takeTurn = takeTurns(clock);
  let isProvisioning = false;
  let isOver = false;

  /**
   * Settings travel one request at a time: what was chosen last also arrives last, and what the service answers takes in
   * all that was sent before.
   */
  const inTurn = <Answer>(request: () => Promise<Answer>) =>
    takeTurn(() => {
      // The next session may be another user's, or at another gateway.
      if (isOver) throw abortError();
      return request();
    });

  const save = (patch: UserSettingsPatch) => inTurn(() => models.updateSettings(ports.http, patch));

  return (set, get) => {
    /** Nobody is to believe in a change that the service did not take: it is taken back. */
    async function change<Key extends 'defaultModelId' | 'shareUsageData'>(
      key: Key,
      edits: ConfirmedValues<UserSettingsSlice[Key]>,
      to: UserSettingsSlice[Key],
      patch: UserSettingsPatch,
      failure: { op: string; message: string },
    ) {
      try {
        await edits.edit(key, {
          from: get()[key],
          to,
          show: (shown) => set({ [key]: shown }),
          async send() {
            await save(patch);
            return to;
          },
        });
      } catch (error) {
        events.emit('opFailed', { ...failure, error });
      }
    }

    async function choose<Key extends keyof Choices>(
      op: string,
      key: Key,
      value: Choices[Key],
      patch: UserSettingsPatch,
    ): Promise<boolean> {
      set({ [key]: value });
      unsaved.set(key, value);
      let isSaved = true;
      try {
        await save(patch);
      } catch (error) {
        isSaved = false;
        events.emit('opFailed', { op, message: 'Failed to save settings', error });
        if (key === 'globalInstructions') return false; // what the user has written is not to get lost
      }
      if (unsaved.get(key) === value) unsaved.delete(key);
      return isSaved;
    }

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
          set({ availableModels: await models.list(ports.http) });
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
        const localTimezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
        set({
          defaultModelId: defaultModel.receive('defaultModelId', settings.modelId),
          subagentSelection: settings.subagentSelection ?? get().subagentSelection,
          hiddenModelIds: settings.hiddenModels,
          bypassQuota: settings.bypassQuota,
          shareUsageData: sharing.receive('shareUsageData', settings.shareUsageData),
          globalInstructions: settings.globalInstructions,
          timezone: localTimezone || settings.timezone,
          lastSeenChangelogAt: settings.lastSeenChangelogAt,
          ...Object.fromEntries(unsaved),
        });
        events.emit('userSettingsSynced', { hasCompletedOnboarding: settings.hasCompletedOnboarding });
        if (!settings.hasCompletedOnboarding) void provisionWorker();
        if (localTimezone && localTimezone !== settings.timezone) void reportTimezone(localTimezone);
        return true;
      },

      async setDefaultModel(modelId) {
        if (modelId === get().defaultModelId) return;
        const failure = { op: 'setDefaultModel', message: 'Failed to save default model' };
        await change('defaultModelId', defaultModel, modelId, { modelId }, failure);
      },

      async setSubagentSelection(subagentSelection) {
        await choose('setSubagentSelection', 'subagentSelection', subagentSelection, { subagentSelection });
      },

      async setShareUsageData(shareUsageData) {
        const failure = { op: 'setShareUsageData', message: 'Failed to save settings' };
        await change('shareUsageData', sharing, shareUsageData, { shareUsageData }, failure);
      },

      setGlobalInstructions: (globalInstructions) =>
        choose('setGlobalInstructions', 'globalInstructions', globalInstructions, { globalInstructions }),

      async markChangelogSeen() {
        const seenAt = new Date(clock.now()).toISOString();
        await choose('markChangelogSeen', 'lastSeenChangelogAt', seenAt, { markChangelogSeen: true });
      },

      async setModelHidden(modelId, isHidden) {
        const { hiddenModelIds } = get();
        if (hiddenModelIds.includes(modelId) === isHidden) return;
        const hiddenModels = isHidden
          ? [...hiddenModelIds, modelId]
          : hiddenModelIds.filter((hidden) => hidden !== modelId);
        await choose('setModelHidden', 'hiddenModelIds', hiddenModels, { hiddenModels });
      },

      resetUserSettingsRuntime() {
        isOver = true;
      },
    };
  };
};
