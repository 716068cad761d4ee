import { memoryVfsRelpath } from '@vorn/gateway-api/memory-paths';
import { BookOpenText } from 'lucide-react';
import type { ReactNode } from 'react';
import { useFileLink } from '../../store/file-link';
import { LINK_LOOK } from './link-look';
import { LinkTooltip } from './link-tooltip';

interface NoteLinkProps {
  /** The note's path in the form that the agent's file tools use. */
  address: string;
  /** The link's plain text. */
  label: string;
  children: ReactNode;
}

/** A link to a note, or plain text where nothing can be opened. */
export function NoteLink({ address, label, children }: NoteLinkProps) {
  const openers = useFileLink();
  const path = memoryVfsRelpath(address);
  if (!openers || !path) return children;
  return (
    <LinkTooltip destination={path} label={label} icon={BookOpenText}>
      <button
        type="button"
        onClick={() => openers.openMemoryNote(path)}
        className={`${LINK_LOOK} text-left wrap-anywhere`}
      >
        {children}
      </button>
    </LinkTooltip>
  );
}
