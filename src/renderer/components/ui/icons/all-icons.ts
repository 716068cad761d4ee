/** Thousands, which take a moment to load: only for a name that is not among the icons of projects. */
export { icons } from 'lucide-react';
