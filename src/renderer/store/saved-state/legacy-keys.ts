/*
 * Gathers settings from separate `localStorage` keys into the one record under `ROOT_KEY`, then
 * deletes those keys. The record's presence marks the import as done, so this must run before
 * anything else writes it.
 */
import { getDefaultEnvironment, getReachableEnvironments } from '@vorn/gateway-api/environments';
import { z } from '@vorn/gateway-api/z';
import { legacySidebarLayout } from '../sidebar/sidebar-scope';
import { repaired } from './persisted-state';
import { ROOT_KEY, recordText } from './record-text';

/**
 * `defaultModelId` is listed just to be deleted; its value isn't taken over.
 */
const LEGACY_TOP_LEVEL_KEYS = [
  'colorSchemeOverride',
  'defaultWorkdir',
  'serverEnvironment',
  'defaultModelId',
  'sidebarView',
  'sidebarGroupBy',
  'sidebarCollapsedProjects',
  'sidebarProjectOrder',
];
/** The key continues with a user id. */
const ONBOARDING_KEY_PREFIX = 'onboardingCompleted:';

/** Takes over the settings of old versions, once. Those had a key for each setting instead of one record. */
export function importLegacyKeysIfNeeded() {
  if (localStorage.getItem(ROOT_KEY) !== null) return;
  const read = (key: string) => localStorage.getItem(key);
  // A name that isn't reachable counts as absent, and the sidebar layout then goes to the default
  // environment.
  const environment = getReachableEnvironments().find((name) => name === read('serverEnvironment'));
  const order = parseStringArray(read('sidebarProjectOrder'));
  const collapsed = parseStringArray(read('sidebarCollapsedProjects'));
  const onboardingKeys = Object.keys(localStorage).filter((key) => key.startsWith(ONBOARDING_KEY_PREFIX));
  // `onboardingCompleted:u1` with the value 1 becomes `['u1', true]`. A key without a user id is
  // skipped here but still deleted below.
  const onboarding = onboardingKeys
    .map((key) => [key.slice(ONBOARDING_KEY_PREFIX.length), read(key) === '1'] as const)
    .filter(([userId]) => userId !== '');

  const record = repaired({
    colorSchemeOverride: read('colorSchemeOverride'),
    defaultWorkdir: read('defaultWorkdir'),
    environment,
    sidebarView: read('sidebarView'),
    sidebarGroupBy: read('sidebarGroupBy'),
    sidebarLayoutByScope: legacySidebarLayout(environment ?? getDefaultEnvironment(), order, collapsed),
    onboardingByUser: Object.fromEntries(onboarding),
  });
  // The record is written first: if that throws, the old keys remain for another attempt.
  localStorage.setItem(ROOT_KEY, recordText(record));
  for (const key of [...LEGACY_TOP_LEVEL_KEYS, ...onboardingKeys]) localStorage.removeItem(key);
}

/**
 * One bad element spoils the whole list: `["a", 1]` gives an empty array, as does malformed JSON.
 */
function parseStringArray(text: string | null): string[] {
  try {
    return z.array(z.string()).parse(JSON.parse(text ?? '[]'));
  } catch {
    return [];
  }
}
