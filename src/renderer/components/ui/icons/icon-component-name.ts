/** "folder-open" is the icon set's FolderOpen. */
export function iconComponentName(id: string): string {
  return id
    .split(/[-_\s]+/)
    .map((part) => part.charAt(0).toUpperCase() + part.slice(1))
    .join('');
}
