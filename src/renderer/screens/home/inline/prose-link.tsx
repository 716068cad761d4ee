import type { ReactNode } from 'react';
import { OutsideLink } from '../../../references/outside-link';

/** A link in running text, whose words break as those around it. */
export const ProseLink = ({ href, children }: { href: string; children: ReactNode }) => (
  <OutsideLink url={href} linkClass="text-accent-ink font-medium">
    {children}
  </OutsideLink>
);
