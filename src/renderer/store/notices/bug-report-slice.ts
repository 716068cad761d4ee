import type { AppSlice } from '../app-state';

export interface BugReportSlice {
  /** Whether the dialog for reporting an issue is open. */
  bugReportOpen: boolean;
  openBugReportModal(): void;
  closeBugReportModal(): void;
}

export const createBugReportSlice: AppSlice<BugReportSlice> = (set) => ({
  bugReportOpen: false,
  openBugReportModal: () => set({ bugReportOpen: true }),
  closeBugReportModal: () => set({ bugReportOpen: false }),
});
