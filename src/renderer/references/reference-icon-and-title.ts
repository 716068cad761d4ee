import { Globe, Link2 } from 'lucide-react';
import { GithubLogo } from '../brands/github-logo';
import { LinearLogo } from '../brands/linear-logo';
import type { Logo } from '../brands/logo';

export function referenceIcon(kind: string): Logo {
  switch (kind) {
    case 'github_pr':
      return GithubLogo;
    case 'linear':
      return LinearLogo;
    case 'url':
    case 'web':
      return Globe;
    default:
      return Link2;
  }
}

export function referenceLabel(key: string, data?: Readonly<Record<string, unknown>> | null): string {
  return (typeof data?.title === 'string' && data.title.trim()) || key;
}

/** What the side panel's tab of a reference is called. */
export function referenceTabTitle(kind: string, key: string, label: string): string {
  if (kind === 'linear') return key;
  const number = kind === 'github_pr' && key.split('#')[1];
  return number ? `PR #${number}` : label;
}
