import { formatAgo } from './format-ago';

/** How long ago a thread or project was last active, from its update time. */
export const formatActiveAgo = (updatedAt: string) => `Active ${formatAgo(updatedAt)}`;
