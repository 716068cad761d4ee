import { type ReactNode, useRef, useState } from 'react';
import { AnimatedChevron } from '../../components/ui/motion/animated-chevron';
import { announceCollapsibleToggle } from '../../components/ui/motion/collapsible-toggle';
import { CardBody } from '../../tools/cards/card-body';
import { RowIconSlot } from '../../tools/rows/tool-line';
import { useNonFocusableSubtree } from './use-non-focusable-subtree';

interface CollapsibleCardProps {
  icon: ReactNode;
  header: ReactNode;
  /** Drawn only while the card is open. */
  body: ReactNode;
  isError: boolean;
  /** It begins closed, and closes when its turn is over unless its user opened it. */
  collapsed: boolean;
  hasBody?: boolean;
}

export function CollapsibleCard({ icon, header, body, isError, collapsed, hasBody = true }: CollapsibleCardProps) {
  /** What the user chose last. */
  const [userOverride, setUserOverride] = useState<boolean | null>(null);
  const isOpen = hasBody && (userOverride ?? !collapsed);
  return (
    <div
      className={`rounded-card duration-hover relative overflow-clip border transition-[border-color] **:outline-none ${isError ? 'border-error/40 has-[>button:enabled:hover]:border-error/70' : 'border-line has-[>button:enabled:hover]:border-line-strong'} after:border-accent after:pointer-events-none after:absolute after:inset-0 after:z-1 after:hidden after:rounded-[11px] after:border-2 has-focus-visible:after:block`}
    >
      <button
        type="button"
        disabled={!hasBody}
        aria-expanded={hasBody ? isOpen : undefined}
        onClick={({ currentTarget }) => {
          announceCollapsibleToggle(currentTarget);
          setUserOverride(!isOpen);
        }}
        className={`text-muted enabled:hover:text-highlight h-card-header flex w-full items-center gap-2 px-3 text-left ${isError ? 'bg-error/5' : ''}`}
      >
        <RowIconSlot className={isError ? 'text-error-ink!' : ''}>{icon}</RowIconSlot>
        <span className="text-small min-w-0 truncate">{header}</span>
        {hasBody && <AnimatedChevron open={isOpen} size={14} className="text-dim ml-auto" />}
      </button>
      <CardBody
        isOpen={isOpen}
        className={`bg-popover-bg border-t ${isError ? 'border-error/40' : 'border-line-faint'}`}
      >
        <Unfocusable>{body}</Unfocusable>
      </CardBody>
    </div>
  );
}

function Unfocusable({ children }: { children: ReactNode }) {
  const content = useRef<HTMLDivElement>(null);
  useNonFocusableSubtree(content);
  return <div ref={content}>{children}</div>;
}
