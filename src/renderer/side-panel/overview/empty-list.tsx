import type { ReactNode } from 'react';
import { Blank } from '../../components/ui/blank';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';

interface EmptyListProps {
  /** The gateway has answered. */
  isKnown: boolean;
  children: ReactNode;
}

/** In place of a list that has nothing. */
export const EmptyList = ({ isKnown, children }: EmptyListProps) =>
  isKnown ? <Blank>{children}</Blank> : <LoadingBlank />;
