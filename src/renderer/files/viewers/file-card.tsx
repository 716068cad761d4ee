import { File } from 'lucide-react';
import type { ReactNode } from 'react';
import { Blank } from '../../components/ui/blank';

interface FileCardProps {
  name: string;
  /** One line each. */
  facts: readonly string[];
  action?: ReactNode;
}

/** Describes a file that has no preview. */
export const FileCard = ({ name, facts, action }: FileCardProps) => (
  <Blank icon={File} action={action}>
    <p className="text-highlight font-medium">{name}</p>
    <p className="text-small">
      {facts.map((fact) => (
        <span key={fact} className="block">
          {fact}
        </span>
      ))}
    </p>
  </Blank>
);
