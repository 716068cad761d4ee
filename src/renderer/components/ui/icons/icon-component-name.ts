/** Returns the name of an icon's component: `FolderOpen` for "folder-open". */
export function iconComponentName(id: string): string {
  return id
    .split(/[-_\s]+/)
    .map((part) => part.charAt(0).toUpperCase() + part.slice(1))
    .join('');
}
