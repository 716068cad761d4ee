import type { ReactNode } from 'react';

interface ExternalLinkProps {
  href: string | undefined;
  /** The link's plain text. */
  label: string;
  children: ReactNode;
}

export function ExternalLink({ children }: ExternalLinkProps) {
  return children;
}
