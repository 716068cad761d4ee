import type { VProject } from '@vorn/gateway-api/projects';
import type { AppSlice } from '../app-state';
import { toggleSetMember } from '../collections';
import { touchProjectMru } from './project-mru';

export interface DirectoryUiSlice {
  /** The devices whose cards are open. */
  expandedDevices: ReadonlySet<string>;
  /** The device whose name is being edited. */
  editingDevice: string | null;
  selectedProject: VProject | null;
  lastProjectId: string | null;
  /** The projects that were used last, the latest first. Null stands for the threads without a project. */
  projectMru: readonly (string | null)[];
  toggleDeviceExpanded(deviceId: string): void;
  setEditingDevice(deviceId: string | null): void;
}

export const directoryUiSessionDefaults = () => ({
  expandedDevices: new Set<string>(),
  editingDevice: null,
  selectedProject: null,
});

/** Returns the changes to the window's state when the user goes to a project. */
export function projectChosen(
  { projectMru }: Pick<DirectoryUiSlice, 'projectMru'>,
  project: VProject | null,
): Pick<DirectoryUiSlice, 'selectedProject' | 'lastProjectId' | 'projectMru'> {
  const lastProjectId = project?.id ?? null;
  return { selectedProject: project, lastProjectId, projectMru: touchProjectMru(projectMru, lastProjectId) };
}

export const createDirectoryUiSlice: AppSlice<DirectoryUiSlice> = (set) => ({
  ...directoryUiSessionDefaults(),
  lastProjectId: null,
  projectMru: [],
  toggleDeviceExpanded: (deviceId) =>
    set(({ expandedDevices }) => ({ expandedDevices: toggleSetMember(expandedDevices, deviceId) })),
  setEditingDevice: (editingDevice) => set({ editingDevice }),
});
