import type { ReactNode } from 'react';
import { useVornStore } from '../../store/session/session-scope';
import { LoadingRow } from '../ui/motion/loading';

interface MissingThreadsProps {
  /** The class of the row's size and padding. */
  className: string;
  /** Shown once all threads are there. */
  children: ReactNode;
}

/** Stands below a list of threads, and says so while it lacks those that the gateway has yet to send. */
export function MissingThreads({ className, children }: MissingThreadsProps) {
  const areSynced = useVornStore((state) => state.threadsSynced);
  const haveFailed = useVornStore((state) => state.failedLists.has('threads'));
  if (areSynced) return children;
  if (!haveFailed) return <LoadingRow label="Loading threads" className={className} />;
  return <p className={`text-medium text-faint flex items-center ${className}`}>The threads couldn't be loaded</p>;
}
