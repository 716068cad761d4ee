/*
 * Finds settings by the words of a query. A fixed table ties each setting to a tab and to extra
 * keywords; the search walks it once, skips what this user or platform doesn't have, and gathers
 * the matches by page. Pages come from the shared lookup, so labels and visibility follow the
 * navigation.
 */
import type { Platform } from '@vorn/shared/bridge';
import { isPageVisible, PAGE_BY_TAB, type SettingsPage } from './settings-pages';

/** Each setting that can be found: its page, its name, and other words that lead to it. */
const SETTINGS_SEARCH_ITEMS: readonly (readonly [tab: string, item: string, keywords: string])[] = [
  ['settings', 'Theme', 'appearance dark light system color scheme'],
  ['settings', 'Chat notifications', 'toast alert notify sound background finish attention'],
  ['settings', 'System notifications', 'os desktop banner notify background finish attention thread done'],
  ['settings', 'Auto-save files', 'file viewer editor save automatically manual autosave'],
  ['settings', 'Scope tabs to workspace', 'tabs workspace chats grouping project threads'],
  ['settings', 'Compact terminal calls', 'bash command output rows cards side panel expandable'],
  ['models', 'Default model', 'llm reasoning thinking effort auto'],
  ['models', 'Default subagent model', 'llm subagents spawn child agent reasoning'],
  ['models', 'Composer models', 'show hide toggle visible picker llm catalog premium standard'],
  ['settings', 'Share usage data', 'privacy telemetry anonymized training'],
  ['settings', 'Signed in as', 'account user email'],
  ['settings', 'Sign out', 'account log out credentials'],
  ['settings', 'Launch at login', 'startup boot autostart open start automatically'],
  ['settings', 'Keep running in background', 'tray close window quit exit connected'],
  ['settings', 'Version', 'about build update channel staging'],
  ['agents', 'Instructions', 'agent agents.md standing rules memory'],
  ['agents', 'Scope', 'user project instructions'],
  ['flags', 'Feature flags', 'internal experiments gates overrides toggles'],
  ['plan', 'Current plan', 'billing subscription manage payment pro max free'],
  ['plan', 'Standard usage', 'quota limit meter percent period'],
  ['plan', 'Premium usage', 'quota limit meter percent period'],
  ['plan', 'Resets', 'billing period date counters'],
  ['plan', 'Usage history', 'graph chart daily hourly billing period'],
  ['devices', 'Clients', 'machines computers laptop desktop online offline'],
  ['devices', 'Workers', 'cloud worker idle'],
  ['devices', 'Create worker', 'provision cloud'],
  ['devices', 'Workdir', 'working directory folder default threads'],
  ['devices', 'Tool approval', 'policy approve ask all tool calls'],
  ['devices', 'Remove device', 'disconnect delete'],
  ['devices', 'Rename device', 'friendly name'],
  ['archived', 'Archived threads', 'workspaces chats history'],
  ['archived', 'Delete archived threads', 'remove permanently erase workspaces chats'],
  ['archived', 'Restore thread', 'workspace unarchive bring back'],
  ['changelog', 'Changelog', "what's new whats new patch notes release notes updates shipped features"],
];

/**
 * A page appears here with at least one item, and its items keep the order of the table.
 */
export interface FoundPage {
  page: SettingsPage;
  items: readonly string[];
}

/**
 * Returns the pages with matching settings; null for a query without words. Each word may match the page's label, the
 * setting's name or its keywords.
 */
export function searchSettings(query: string, isInternal: boolean, platform: Platform): readonly FoundPage[] | null {
  // Blanks at either end would leave empty strings, and an empty string is part of any text;
  // `filter` drops them.
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  if (words.length === 0) return null;
  // One setting is left out per platform: Linux lacks Launch at login, the others lack Keep
  // running in background. The name must equal the one in the table.
  const missing = platform === 'linux' ? 'Launch at login' : 'Keep running in background';
  // A map keeps the order of insertion, so pages come in the order of their first match. It also
  // joins rows of a page that are apart in the table, as those of Preferences are.
  const found = new Map<SettingsPage, string[]>();
  for (const [tab, item, keywords] of SETTINGS_SEARCH_ITEMS) {
    const page = PAGE_BY_TAB.get(tab);
    // A row with an unknown tab is skipped without an error.
    if (!page || !isPageVisible(page, isInternal) || item === missing) continue;
    const text = `${page.label} ${item} ${keywords}`.toLowerCase();
    // Words match as parts of the text, in any order, and may come from different fields. `usage`
    // is in the label Plan & Usage, so it finds the whole page, even Resets; `notifications
    // background` takes one word from a name and the other from the keywords.
    if (!words.every((word) => text.includes(word))) continue;
    const items = found.get(page);
    if (items) items.push(item);
    else found.set(page, [item]);
  }
  return [...found].map(([page, items]) => ({ page, items }));
}
