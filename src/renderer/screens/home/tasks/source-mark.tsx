import { Calendar, Globe } from 'lucide-react';
import { GithubLogo } from '../../../brands/github-logo';
import { GmailLogo } from '../../../brands/gmail-logo';
import { LinearLogo } from '../../../brands/linear-logo';
import type { Logo } from '../../../brands/logo';
import { NotionLogo } from '../../../brands/notion-logo';
import { SlackLogo } from '../../../brands/slack-logo';
import { TamselLogo, TamselMark } from '../../../brands/tamsel-logo';
import { Tooltip } from '../../../components/ui/hover-details/tooltip';

/** Services in which the idea for a task can come up. The agent may also name others. */
const SOURCES = new Map<string, { name: string; mark: Logo }>([
  ['github', { name: 'GitHub', mark: GithubLogo }],
  ['linear', { name: 'Linear', mark: LinearLogo }],
  ['slack', { name: 'Slack', mark: SlackLogo }],
  ['gmail', { name: 'Gmail', mark: GmailLogo }],
  ['email', { name: 'Email', mark: GmailLogo }],
  ['calendar', { name: 'Calendar', mark: Calendar }],
  ['notion', { name: 'Notion', mark: NotionLogo }],
  ['vorn', { name: 'Vorn', mark: TamselLogo }],
  ['x', { name: 'X', mark: Globe }],
  ['news', { name: 'News', mark: Globe }],
]);

export const sourceName = (kind: string) => SOURCES.get(kind)?.name ?? kind.charAt(0).toUpperCase() + kind.slice(1);

interface SourceMarkProps {
  kind: string;
  /** Pixels. */
  size?: number;
  className?: string;
}

export function SourceMark({ kind, size = 14, className }: SourceMarkProps) {
  const Mark = SOURCES.get(kind)?.mark ?? Globe;
  return <Mark size={size} className={className} />;
}

interface InlineSourceGlyphProps {
  /** The kind of the task's source. */
  origin?: string;
  /** Describes the source in the tooltip. */
  provenance?: string;
}

/** The mark of a task's source, at the end of the task's row. */
export function InlineSourceGlyph({ origin, provenance }: InlineSourceGlyphProps) {
  if (!origin) return null;
  const isOwn = origin === 'vorn';
  return (
    <Tooltip message={provenance} placement="below" disabled={!provenance}>
      <span
        className={`text-dim flex size-4 shrink-0 items-center justify-center ${isOwn ? 'bg-card-subtle rounded-full' : ''}`}
      >
        {isOwn ? <TamselMark size={16} /> : <SourceMark kind={origin} size={15} />}
      </span>
    </Tooltip>
  );
}
