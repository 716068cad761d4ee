export const LINK_LOOK = 'text-accent-ink underline-offset-2 hover:underline';
