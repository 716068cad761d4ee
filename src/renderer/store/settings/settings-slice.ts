import { getDefaultEnvironment, type ServerEnvironment } from '@vorn/gateway-api/environments';
import { DEFAULT_COHORT, type UpdateCohort } from '@vorn/shared/update-cohorts';
import type { AppSlice } from '../app-state';
import { withDraftsAtHome } from '../composer/written';
import { launchNavState } from '../navigation/launch-state';
import { turnTo } from '../navigation/page-transition';

export type ColorSchemeOverride = 'system' | 'light' | 'dark';

/** Settings that stay after restarts and sign-outs. `environment` changes through `setEnvironment`, which also signs out. */
export interface SettingsSlice {
  colorSchemeOverride: ColorSchemeOverride;
  /** The folder of this machine in which the agent works. */
  defaultWorkdir: string | null;
  environment: ServerEnvironment;
  sidebarGroupBy: 'projects' | 'updated';
  sidebarView: 'active' | 'archived';
  updateCohort: UpdateCohort;
  /** Whether the window tells when a thread that is not in view ends or needs the user. */
  threadNotifications: boolean;
  /** Whether the operating system's notifications tell this, too. */
  systemNotifications: boolean;
  fileAutoSave: boolean;
  /** Whether tabs belong to workspaces instead of projects. */
  workspaceScopedTabs: boolean;
  compactTerminalCalls: boolean;

  setColorSchemeOverride(scheme: ColorSchemeOverride): void;
  setDefaultWorkdir(workdir: string | null): void;
  setSidebarGroupBy(groupBy: SettingsSlice['sidebarGroupBy']): void;
  setSidebarView(view: SettingsSlice['sidebarView']): void;
  setUpdateCohort(cohort: UpdateCohort): void;
  setThreadNotifications(on: boolean): void;
  setSystemNotifications(on: boolean): void;
  setFileAutoSave(on: boolean): void;
  setWorkspaceScopedTabs(on: boolean): void;
  setCompactTerminalCalls(on: boolean): void;
}

export const createSettingsSlice: AppSlice<SettingsSlice> = (set, get) => ({
  colorSchemeOverride: 'system',
  defaultWorkdir: null,
  environment: getDefaultEnvironment(),
  sidebarGroupBy: 'projects',
  sidebarView: 'active',
  updateCohort: DEFAULT_COHORT,
  threadNotifications: false,
  systemNotifications: false,
  fileAutoSave: false,
  workspaceScopedTabs: false,
  compactTerminalCalls: true,

  setColorSchemeOverride: (colorSchemeOverride) => set({ colorSchemeOverride }),
  setDefaultWorkdir: (defaultWorkdir) => set({ defaultWorkdir }),
  setSidebarGroupBy: (sidebarGroupBy) => set({ sidebarGroupBy }),
  setSidebarView: (sidebarView) => set({ sidebarView }),
  setUpdateCohort(updateCohort) {
    if (updateCohort === get().updateCohort) return;
    set({ updateCohort });
    void desktopBridge
      .setUpdateCohort(updateCohort)
      .catch((error) => console.warn('[settings] setUpdateCohort IPC failed:', error));
  },
  setThreadNotifications: (threadNotifications) => set({ threadNotifications }),
  setSystemNotifications: (systemNotifications) => set({ systemNotifications }),
  setFileAutoSave: (fileAutoSave) => set({ fileAutoSave }),
  /** Changes what tabs belong to. Tabs of one kind mean nothing in the other, so new ones begin. An open view stays. */
  setWorkspaceScopedTabs(workspaceScopedTabs) {
    const { appView, selectedProject, workspaceScopedTabs: before } = get();
    if (workspaceScopedTabs === before) return;
    const launched = launchNavState(workspaceScopedTabs, selectedProject);
    turnTo(set, get, {
      ...launched,
      ...withDraftsAtHome(get()),
      workspaceScopedTabs,
      appView: appView ?? launched.appView,
      launchHomePending: appView !== null,
    });
  },
  setCompactTerminalCalls: (compactTerminalCalls) => set({ compactTerminalCalls }),
});
