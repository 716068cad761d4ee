import * as lucide from 'lucide-react';

/**
 * All icons by the names of their components, with "Icon" at the end, including former names. There are thousands,
 * which take a moment to load. They are needed only for icons that are not offered for projects.
 */
export const ALL_ICONS = lucide as unknown as Readonly<Record<string, lucide.LucideIcon>>;
