import type { VProject } from '@vorn/gateway-api/projects';

export function projectDisplayTitle({ name }: Pick<VProject, 'name'>): string {
  return name?.trim() || 'Untitled';
}
