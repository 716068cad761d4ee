import { Globe, Link2 } from 'lucide-react';
import { GithubLogo } from '../brands/github-logo';
import { LinearLogo } from '../brands/linear-logo';
import type { Logo } from '../brands/logo';

// A reference is something outside that a thread points to. By kind, its key is "owner/repository#number", an issue's
// identifier or a web address.

const PANEL_KINDS: ReadonlySet<string> = new Set(['linear', 'github_pr']);
const PR_KEY_RE = /^([^/\s]+)\/([^#\s]+)#(\d+)$/;

/** Whether the side panel can show references of this kind. */
export const hasReferencePanel = (kind: string) => PANEL_KINDS.has(kind);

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

/** Whether a text is the address of a web page. Nothing else is opened, since other addresses could start a program. */
export const isOpenable = (text: string) => URL.canParse(text) && /^https?:$/.test(new URL(text).protocol);

/** The page of a reference on the web. */
export function referenceUrl(kind: string, key: string, data?: Readonly<Record<string, unknown>> | null) {
  const own = [data?.url, data?.html_url].find((url): url is string => typeof url === 'string' && isOpenable(url));
  if (own) return own;
  if (kind === 'github_pr') {
    const [, owner, repository, number] = PR_KEY_RE.exec(key) ?? [];
    return number ? `${__GITHUB_SITE__}/${owner}/${repository}/pull/${number}` : null;
  }
  return (kind === 'url' || kind === 'web') && isOpenable(key) ? key : null;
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
