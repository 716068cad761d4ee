import type { ChangelogEntry } from '@vorn/gateway-api/changelog';
import type { AppSlice } from '../app-state';
import { api } from '../gateway/api';

export interface ChangelogSlice {
  /** Null until they have been loaded. Empty when that has failed. */
  changelogEntries: readonly ChangelogEntry[] | null;
  /** Whether this window has already decided what to announce. */
  changelogAnnouncedThisLaunch: boolean;
  fetchChangelog(): Promise<void>;
  noteChangelogAnnounced(): void;
}

export const createChangelogSlice: AppSlice<ChangelogSlice> = (set) => ({
  changelogEntries: null,
  changelogAnnouncedThisLaunch: false,
  async fetchChangelog() {
    try {
      set({ changelogEntries: await api.changelog.list() });
    } catch (error) {
      console.error('[changelog] fetch failed:', error);
      set({ changelogEntries: [] });
    }
  },
  noteChangelogAnnounced: () => set({ changelogAnnouncedThisLaunch: true }),
});

/** Returns the beginning of the entry's day, or NaN when its date is invalid. */
export function publishedInstant({ publishedAt }: Pick<ChangelogEntry, 'publishedAt'>): number {
  return Date.parse(`${publishedAt}T00:00:00Z`);
}

/** Returns the entries that were published since the user last looked. */
export function unseenEntries(
  entries: readonly ChangelogEntry[] | null,
  lastSeenAt: string | null,
): readonly ChangelogEntry[] {
  const seen = Date.parse(lastSeenAt ?? '');
  return (entries ?? []).filter((entry) => publishedInstant(entry) > seen);
}
