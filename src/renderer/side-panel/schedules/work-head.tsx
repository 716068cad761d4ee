import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { LineOfText } from '../../composer/line-of-text';
import { CancelButton } from '../rows/cancel-button';

interface WorkHeadProps {
  icon: LucideIcon;
  title: string;
  cancel: ComponentProps<typeof CancelButton>;
}

/** The header of a tab for something that the agent has set up. */
export const WorkHead = ({ icon: Icon, title, cancel }: WorkHeadProps) => (
  <header className="border-line-faint h-band flex shrink-0 items-center gap-2 border-b px-3">
    <Icon size={15} className="text-dim shrink-0" />
    <h2 className="text-normal text-highlight flex min-w-0 flex-1 font-medium">
      <LineOfText text={title} />
    </h2>
    <CancelButton {...cancel} />
  </header>
);
