import { GlobeOff } from 'lucide-react';

/** Stands under the header of a view that shows a cached copy. */
export const CachedCopyNotice = ({ children = "Couldn't refresh — showing a cached copy." }) => (
  <p
    role="status"
    className="border-line-faint text-small text-dim flex shrink-0 items-center gap-2 border-b px-3 py-2"
  >
    <GlobeOff size={14} className="shrink-0" />
    {children}
  </p>
);
