import type { ChangelogEntry } from '@vorn/gateway-api/changelog';
import type { AppSlice } from '../app-state';
import { api } from '../gateway/api';

export interface ChangelogSlice {
  /** Null until they were asked for. */
  changelogEntries: readonly ChangelogEntry[] | null;
  /** Whether it was decided, since the window opened, what to announce. */
  changelogAnnouncedThisLaunch: boolean;
  /** Returns whether the entries could be loaded. If not, those of before stay. */
  fetchChangelog(): Promise<boolean>;
  noteChangelogAnnounced(): void;
}

export const createChangelogSlice: AppSlice<ChangelogSlice> = (set) => ({
  changelogEntries: null,
  changelogAnnouncedThisLaunch: false,
  async fetchChangelog() {
    try {
      set({ changelogEntries: await api.changelog.list() });
      return true;
    } catch (error) {
      console.error('[changelog] fetch failed:', error);
      set(({ changelogEntries }) => ({ changelogEntries: changelogEntries ?? [] }));
      return false;
    }
  },
  noteChangelogAnnounced: () => set({ changelogAnnouncedThisLaunch: true }),
});

/** The beginning of the entry's day; not a number when there is no such day. */
export function publishedInstant({ publishedAt }: Pick<ChangelogEntry, 'publishedAt'>): number {
  return Date.parse(`${publishedAt}T00:00:00Z`);
}

/** What was published since the user last looked. */
export function unseenEntries(
  entries: readonly ChangelogEntry[] | null,
  lastSeenAt: string | null,
): readonly ChangelogEntry[] {
  const seen = Date.parse(lastSeenAt ?? '');
  return (entries ?? []).filter((entry) => publishedInstant(entry) > seen);
}
