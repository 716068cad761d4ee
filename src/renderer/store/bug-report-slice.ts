import type { AppSlice } from './app-state';

export interface BugReportDraft {
  note: string;
  includeScreenshot: boolean;
}

export interface BugReportSlice {
  /** Whether the dialog for reporting an issue is open. */
  bugReportOpen: boolean;
  /** Kept while the dialog is closed, unless the report was sent, saved or cancelled. */
  bugReportDraft: BugReportDraft;
  openBugReportModal(): void;
  closeBugReportModal(): void;
  editBugReport(change: Partial<BugReportDraft>): void;
  /** Does nothing if another draft has replaced this one. */
  discardBugReport(draft: BugReportDraft): void;
}

export const bugReportSessionDefaults = () => ({ bugReportDraft: { note: '', includeScreenshot: true } });

export const createBugReportSlice: AppSlice<BugReportSlice> = (set) => ({
  ...bugReportSessionDefaults(),
  bugReportOpen: false,
  openBugReportModal: () => set({ bugReportOpen: true }),
  closeBugReportModal: () => set({ bugReportOpen: false }),
  editBugReport: (change) => set(({ bugReportDraft }) => ({ bugReportDraft: { ...bugReportDraft, ...change } })),
  discardBugReport: (draft) =>
    set((state) =>
      state.bugReportDraft === draft ? { bugReportDraft: bugReportSessionDefaults().bugReportDraft } : state,
    ),
});
