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
  tab: string;
  label: string;
  icon: LucideIcon;
  /** Only for those who make the service. */
  internalOnly?: boolean;
}

export const SETTINGS_NAV_GROUPS: readonly { label: string; pages: readonly SettingsPage[] }[] = [
  {
    label: 'Personal',
    pages: [
      { tab: 'settings', label: 'Preferences', icon: SlidersHorizontal },
      { tab: 'plan', label: 'Plan & Usage', icon: CreditCard },
      { tab: 'flags', label: 'Feature Flags', icon: Flag, internalOnly: true },
    ],
  },
  {
    label: 'Agent',
    pages: [
      { tab: 'agents', label: 'Instructions', icon: ScrollText },
      { tab: 'models', label: 'Models', icon: Box },
      { tab: 'devices', label: 'Devices', icon: Monitor },
    ],
  },
  { label: 'Archive', pages: [{ tab: 'archived', label: 'Archived', icon: Archive }] },
  { label: 'About', pages: [{ tab: 'changelog', label: 'Changelog', icon: Newspaper }] },
];

export const PAGE_BY_TAB: ReadonlyMap<string, SettingsPage> = new Map(
  SETTINGS_NAV_GROUPS.flatMap(({ pages }) => pages).map((page) => [page.tab, page]),
);

export const isPageVisible = ({ internalOnly = false }: SettingsPage, isInternal: boolean) =>
  !internalOnly || isInternal;
