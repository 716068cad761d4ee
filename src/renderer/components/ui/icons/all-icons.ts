import * as lucide from 'lucide-react';

/**
 * All icons by the names of their components, with "Icon" after each, also those that have got another name since.
 * Thousands, which take a moment to load: only for a name that projects are not offered.
 */
export const ALL_ICONS = lucide as unknown as Readonly<Record<string, lucide.LucideIcon>>;
