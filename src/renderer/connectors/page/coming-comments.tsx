import { LoadingRow } from '../../components/ui/motion/loading';

/**
 * Stands in for the comments of a page that is still loading. It is as high as the window, so that what follows is out
 * of view and doesn't move under people's eyes when the comments come.
 */
export const ComingComments = () => (
  <div className="hidden min-h-dvh in-aria-busy:block">
    <LoadingRow label="Loading comments" className="pt-4" />
  </div>
);
