/*
 * Reads the user's settings from the gateway and writes changes back, translating between
 * snake_case wire members and camelCase ones. Reading runs the reply through the schemas, which
 * fill in defaults; writing maps a partial patch by hand, so a new setting has to be added in both
 * directions. Updates don't return the stored settings.
 */
import type { HttpPort } from './http-port';
import { nullable, nullableString } from './wire';
import { z } from './z';

/** The model and the reasoning of the agent's subagents. */
export interface SubagentSelection {
  modelId: string;
  enableThinking: boolean;
  /**
   * Absent here and null on the wire: parsing turns null into undefined, and `updateSettings`
   * turns it back.
   */
  reasoningEffort?: string;
  reasoningPro: boolean;
}

export const SubagentSelectionSchema = z
  .object({
    model_id: z.string(),
    enable_thinking: z.boolean().default(false),
    reasoning_effort: nullableString,
    reasoning_pro: z.boolean().default(false),
  })
  .transform(
    (wire): SubagentSelection => ({
      modelId: wire.model_id,
      enableThinking: wire.enable_thinking,
      reasoningEffort: wire.reasoning_effort ?? undefined,
      reasoningPro: wire.reasoning_pro,
    }),
  );

/** The settings that follow the user to every device. */
export const UserSettingsSchema = z
  .object({
    model_id: nullableString,
    bypass_quota: z.boolean().default(false),
    has_completed_onboarding: z.boolean().default(false),
    share_usage_data: z.boolean().default(true),
    global_instructions: nullableString,
    timezone: nullableString,
    hidden_models: z.array(z.string()).default([]),
    subagent_selection: nullable(SubagentSelectionSchema),
    last_seen_changelog_at: nullableString,
  })
  .transform((wire) => ({
    modelId: wire.model_id,
    bypassQuota: wire.bypass_quota,
    hasCompletedOnboarding: wire.has_completed_onboarding,
    shareUsageData: wire.share_usage_data,
    /** What the agent is told in every thread. */
    globalInstructions: wire.global_instructions,
    timezone: wire.timezone,
    /** The models that the model picker leaves out. */
    hiddenModels: wire.hidden_models,
    subagentSelection: wire.subagent_selection,
    /** Null: nothing is to be announced. */
    lastSeenChangelogAt: wire.last_seen_changelog_at,
  }));
export type UserSettings = z.infer<typeof UserSettingsSchema>;

/**
 * Every member is optional. The two omitted ones can be read but not set; the changelog is
 * acknowledged through `markChangelogSeen` instead of by sending a time.
 */
export type UserSettingsPatch = Partial<
  Omit<UserSettings, 'bypassQuota' | 'lastSeenChangelogAt'> & { markChangelogSeen: boolean }
>;

/**
 * Rejects when the reply doesn't fit the schema, as well as when the request fails.
 */
export async function getSettings(http: HttpPort): Promise<UserSettings> {
  return UserSettingsSchema.parse(await http.json('GET', '/api/settings'));
}

/** Null leaves the choice to the service. */
export function setSelected(http: HttpPort, modelId: string | null) {
  return updateSettings(http, { modelId });
}

/**
 * Missing and null differ: a member that the patch lacks is undefined in the body, which
 * JSON.stringify leaves out, while null is written out as a value.
 */
export async function updateSettings(http: HttpPort, patch: UserSettingsPatch) {
  const { subagentSelection: subagent } = patch;
  // `subagent &&` passes undefined and null through unchanged, so only a real selection is
  // converted. It is sent whole, with no merging of single members.
  const body = {
    model_id: patch.modelId,
    has_completed_onboarding: patch.hasCompletedOnboarding,
    share_usage_data: patch.shareUsageData,
    global_instructions: patch.globalInstructions,
    timezone: patch.timezone,
    hidden_models: patch.hiddenModels,
    mark_changelog_seen: patch.markChangelogSeen,
    subagent_selection: subagent && {
      model_id: subagent.modelId,
      enable_thinking: subagent.enableThinking,
      reasoning_effort: subagent.reasoningEffort ?? null,
      reasoning_pro: subagent.reasoningPro,
    },
  };
  // The body holds target values, not changes relative to the old ones, so it can be declared
  // repeatable.
  await http.json('PATCH', '/api/settings', body, { idempotent: true });
}
