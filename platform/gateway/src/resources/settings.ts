/*
 * Stores each user's preferences and serves them through one route that reads and one that changes
 * them. openSettings gives the storage its defaults. A PATCH body passes through readChanges,
 * which checks the fields and gathers the ones present into a partial object, and that object goes
 * to settings.change.
 */
import { Fields, isFlag, isListOf, isObject, isText } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { isTimeZone } from '../server/time-zones';
import { UserValues } from '../server/user-values';
import { models, needModel } from './models';

interface SubagentSelection {
  model_id: string;
  enable_thinking: boolean;
  reasoning_effort: string | null;
  reasoning_pro: boolean;
}

interface UserSettings {
  /** Null leaves the choice to the service. */
  model_id: string | null;
  /**
   * readChanges doesn't read this field, so a PATCH can't set it.
   */
  bypass_quota: boolean;
  has_completed_onboarding: boolean;
  share_usage_data: boolean;
  global_instructions: string | null;
  timezone: string | null;
  hidden_models: readonly string[];
  subagent_selection: SubagentSelection;
  last_seen_changelog_at: string | null;
}

export type Settings = UserValues<UserSettings>;

/**
 * The model is the first in the list, so reordering that list changes this default.
 */
const usualSubagent: SubagentSelection = {
  model_id: models[0].model_id,
  enable_thinking: false,
  reasoning_effort: null,
  reasoning_pro: false,
};

export const openSettings = ({ store }: Gateway): Settings =>
  new UserValues<UserSettings>(store, 'settings', {
    model_id: null,
    bypass_quota: false,
    has_completed_onboarding: false,
    share_usage_data: true,
    global_instructions: null,
    timezone: null,
    hidden_models: [],
    subagent_selection: usualSubagent,
    last_seen_changelog_at: null,
  });

export function serveSettings({ http, clock }: Gateway, settings: Settings) {
  http.on('GET /api/settings', (_, { userId }) => settings.get(userId));

  http.on(
    'PATCH /api/settings model_id has_completed_onboarding share_usage_data global_instructions timezone hidden_models subagent_selection mark_changelog_seen -',
    ({ body }, { userId }) => settings.change(userId, readChanges(body, clock.timestamp())),
  );
}

function readChanges(body: Fields, now: string): Partial<UserSettings> {
  const model = body.get('model_id', isText);
  // Called for its check alone. Null skips it, since null is a valid choice here.
  if (model !== null) needModel(model);
  // Spreading false adds no key, so a flag, list or selection that the body leaves out isn't part
  // of the changes. mark_changelog_seen isn't stored itself: true becomes the gateway's current
  // time, while false or absence adds nothing.
  return {
    ...body.given({ model_id: isText, global_instructions: isText, timezone: isTimeZone }),
    ...(body.has('has_completed_onboarding') && {
      has_completed_onboarding: body.need('has_completed_onboarding', isFlag),
    }),
    ...(body.has('share_usage_data') && { share_usage_data: body.need('share_usage_data', isFlag) }),
    ...(body.has('hidden_models') && { hidden_models: body.need('hidden_models', isListOf(isText)) }),
    ...(body.has('subagent_selection') && { subagent_selection: readSubagent(body) }),
    ...(body.get('mark_changelog_seen', isFlag) && { last_seen_changelog_at: now }),
  };
}

function readSubagent(body: Fields): SubagentSelection {
  const selection = body.get('subagent_selection', isObject);
  // Null brings back the default. Otherwise the result holds all four fields, so a flag that the
  // client omits becomes false instead of keeping its earlier value.
  if (!selection) return usualSubagent;
  const fields = new Fields(selection, ['model_id', 'enable_thinking', 'reasoning_effort', 'reasoning_pro']);
  return {
    model_id: needModel(fields.need('model_id', isText)).model_id,
    enable_thinking: fields.get('enable_thinking', isFlag) ?? false,
    reasoning_effort: fields.get('reasoning_effort', isText),
    reasoning_pro: fields.get('reasoning_pro', isFlag) ?? false,
  };
}
