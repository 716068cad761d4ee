import { Box, type LucideIcon } from 'lucide-react';
import { useSyncExternalStore } from 'react';
import { createStore } from 'zustand/vanilla';
import { iconComponentName } from './ui/icons/icon-component-name';

interface LoadedIcons {
  /** The icons that are offered for projects, by id. */
  offered?: ReadonlyMap<string, LucideIcon>;
  /** All icons by the names of their components, with "Icon" at the end. */
  all?: Readonly<Record<string, LucideIcon>>;
}

/** Icons are loaded when the first one is needed, so that the window needn't wait for them. */
const loadedIcons = createStore<LoadedIcons>(() => ({}));
const loading: { [Set in keyof LoadedIcons]: Promise<void> } = {};

/** Returns the icons that are offered for projects, by id and in order, or undefined until they are loaded. */
function offeredIcons() {
  loading.offered ??= import('./ui/icons/project-icons').then(({ PROJECT_ICONS }) =>
    loadedIcons.setState({ offered: PROJECT_ICONS }),
  );
  return loadedIcons.getState().offered;
}

export const useOfferedIcons = () => useSyncExternalStore(loadedIcons.subscribe, offeredIcons);

/** Returns null when no icon has that name, and undefined until it is loaded. */
export function iconByName(name: string | null | undefined): LucideIcon | null | undefined {
  const componentName = iconComponentName(name ?? '');
  if (!name || !componentName) return null;
  const offered = offeredIcons();
  const icon = offered?.get(name);
  if (icon || !offered) return icon;
  const { all } = loadedIcons.getState();
  if (!all) {
    loading.all ??= import('./ui/icons/all-icons').then(({ ALL_ICONS }) => loadedIcons.setState({ all: ALL_ICONS }));
    return undefined;
  }
  return all[`${componentName}Icon`] ?? null;
}

interface ProjectIconProps {
  icon: string | null | undefined;
  size?: number;
  strokeWidth?: number;
  className?: string;
}

export function ProjectIcon({ icon, size = 14, strokeWidth = 1.5, className }: ProjectIconProps) {
  const Icon = useSyncExternalStore(loadedIcons.subscribe, () => iconByName(icon));
  if (Icon === undefined) return <svg aria-hidden="true" width={size} height={size} className={className} />;
  const Shown = Icon ?? Box;
  return <Shown size={size} strokeWidth={strokeWidth} className={className} />;
}
