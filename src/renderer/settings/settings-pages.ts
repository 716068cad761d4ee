/*
 * Defines the pages of the settings, their grouping in the navigation, and who may see them. The
 * groups are the one source: the lookup by tab is derived from them, so a page added to a group
 * can be found there too. The visibility rule is a separate function, and whoever lists or looks
 * up pages has to apply it.
 */
import {
  Archive,
  Box,
  CreditCard,
  Flag,
  type LucideIcon,
  Monitor,
  Newspaper,
  ScrollText,
  SlidersHorizontal,
} from 'lucide-react';

export interface SettingsPage {
  /**
   * Identifies the page and must be unique, as a later page with the same tab would replace the
   * earlier one in `PAGE_BY_TAB`. The table of the settings search refers to it.
   */
  tab: string;
  label: string;
  icon: LucideIcon;
  subtitle: string;
  /** Whether only the makers of the service see the page. */
  internalOnly?: boolean;
}

export const PREFERENCES: SettingsPage = {
  tab: 'settings',
  label: 'Preferences',
  icon: SlidersHorizontal,
  subtitle: 'Appearance, defaults, and your account on this device.',
};

export const SETTINGS_NAV_GROUPS: readonly { label: string; pages: readonly SettingsPage[] }[] = [
  {
    label: 'Personal',
    pages: [
      PREFERENCES,
      {
        tab: 'plan',
        label: 'Plan & Usage',
        icon: CreditCard,
        subtitle: 'Your subscription, and how much of it this period has used.',
      },
      {
        tab: 'flags',
        label: 'Feature Flags',
        icon: Flag,
        subtitle: 'Per-account overrides for gated features. Internal users only.',
        internalOnly: true,
      },
    ],
  },
  {
    label: 'Agent',
    pages: [
      {
        tab: 'agents',
        label: 'Instructions',
        icon: ScrollText,
        subtitle: 'Standing instructions (AGENTS.md) vorn folds into every chat it starts for you.',
      },
      {
        tab: 'models',
        label: 'Models',
        icon: Box,
        subtitle: 'The default for new chats, and which models the composer offers.',
      },
      {
        tab: 'devices',
        label: 'Devices',
        icon: Monitor,
        subtitle: 'The machines vorn can run tools on, and how each behaves.',
      },
    ],
  },
  {
    label: 'Archive',
    pages: [
      {
        tab: 'archived',
        label: 'Archived',
        icon: Archive,
        subtitle: 'Threads you’ve archived — restore one any time.',
      },
    ],
  },
  {
    label: 'About',
    pages: [
      { tab: 'changelog', label: 'Changelog', icon: Newspaper, subtitle: 'New features and improvements in Vorn.' },
    ],
  },
];

/**
 * Holds the very objects of the groups, so pages can be compared by identity. An unknown tab gives
 * undefined.
 */
export const PAGE_BY_TAB: ReadonlyMap<string, SettingsPage> = new Map(
  SETTINGS_NAV_GROUPS.flatMap(({ pages }) => pages).map((page) => [page.tab, page]),
);

/**
 * A page without the flag is visible to everyone.
 */
export const isPageVisible = ({ internalOnly = false }: SettingsPage, isInternal: boolean) =>
  !internalOnly || isInternal;
