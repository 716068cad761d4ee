import type { ModelOption, SubagentSelection } from '@vorn/gateway-api/models';
import type { Slice, VornState } from '../store/vorn-state';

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
  fetchModels(): Promise<void>;
  fetchUserSettings(): Promise<void>;
  setDefaultModel(modelId: string | null): Promise<void>;
  setSubagentSelection(selection: SubagentSelection | null): Promise<void>;
  setShareUsageData(share: boolean): Promise<void>;
  setGlobalInstructions(text: string | null): Promise<void>;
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

export const createUserSettingsSlice: Slice<UserSettingsSlice> = () => () => ({
  availableModels: [],
  defaultModelId: null,
  subagentSelection: null,
  hiddenModelIds: [],
  bypassQuota: false,
  shareUsageData: true,
  globalInstructions: null,
  timezone: null,
  lastSeenChangelogAt: null,
  async fetchModels() {},
  async fetchUserSettings() {},
  async setDefaultModel() {},
  async setSubagentSelection() {},
  async setShareUsageData() {},
  async setGlobalInstructions() {},
  async markChangelogSeen() {},
  async setModelHidden() {},
  resetUserSettingsRuntime() {},
});
