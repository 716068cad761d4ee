import { GlobeOff } from 'lucide-react';

/** Stands below the cached content, so that the content stays in its place. */
export const CachedCopyNotice = ({ children = "Couldn't refresh — showing a cached copy." }) => (
  <p
    role="status"
    className="border-line-faint text-small text-dim flex shrink-0 items-center gap-2 border-t px-3 py-2"
  >
    <GlobeOff size={14} className="shrink-0" />
    {children}
  </p>
);
