/** How long ago a time was, in its largest whole unit; months have 30 days. */
export function formatAgo(date: Date | number | string): string {
  const minutes = Math.floor((Date.now() - new Date(date).getTime()) / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  const months = Math.floor(days / 30);
  if (minutes < 1) return 'just now';
  if (hours < 1) return `${minutes}m ago`;
  if (days < 1) return `${hours}h ago`;
  if (months < 1) return `${days}d ago`;
  return months < 12 ? `${months}mo ago` : `${Math.floor(months / 12)}y ago`;
}

/** When a thread or project was last active, from its update time. */
export const formatActiveAgo = (updatedAt: string) => `Active ${formatAgo(updatedAt)}`;
