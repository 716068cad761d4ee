import type { MouseEvent, ReactNode } from 'react';
import { linkProps, referenceTarget, webOpener } from '../../../references/reference-target';

interface ProseLinkProps {
  /** Only pages of the web are opened. */
  href: string;
  children: ReactNode;
}

/**
 * A link in running text, whose words break as those around it. What it stands in, like the row of a task, does not hear
 * of its clicks.
 */
export function ProseLink({ href, children }: ProseLinkProps) {
  const link = linkProps(referenceTarget(null, webOpener(href)));
  const props = {
    ...link,
    onClick(event: MouseEvent) {
      event.stopPropagation();
      link?.onClick?.(event);
    },
  };
  return (
    <span {...props} className={`text-accent-ink font-medium ${link ? 'cursor-pointer hover:underline' : ''}`}>
      {children}
    </span>
  );
}
