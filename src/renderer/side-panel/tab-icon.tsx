import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { basename } from '@vorn/gateway-api/paths';
import {
  BookOpenText,
  Calendar,
  CalendarCog,
  CircleSlash,
  File,
  FileArchive,
  FilePlus,
  FileText,
  FolderTree,
  GitCommitHorizontal,
  Image,
  Terminal,
  Workflow,
} from 'lucide-react';
import type { Logo } from '../brands/logo';
import { TamselSearchIcon } from '../brands/tamsel-search-icon';
import { FileTypeIcon } from '../files/tree/file-type-icon';
import { referenceIcon } from '../references/reference-icon-and-title';
import { useVornStore } from '../store/session/session-scope';
import type { SidePanelContent } from '../store/side-panel/side-panel-content';

const SIZE = 12;

export function TabIcon({ content }: { content: SidePanelContent }) {
  const isSearch = useVornStore(
    (state) =>
      content.kind === 'subagent' &&
      !!findThreadById(state, content.childId)?.subagentProfile?.startsWith('fast_search'),
  );
  if (content.kind === 'file') return <FileTypeIcon name={basename(content.path)} className="size-3" />;
  const Icon = isSearch ? TamselSearchIcon : iconForContent(content);
  return <Icon size={SIZE} />;
}

function iconForContent(content: Exclude<SidePanelContent, { kind: 'file' }>): Logo {
  switch (content.kind) {
    case 'job':
    case 'toolTerminal':
      return Terminal;
    case 'subagent':
      return Workflow;
    case 'automation':
      return CalendarCog;
    case 'timer':
      return Calendar;
    case 'blob':
      return iconForMimeType(content.mimeType);
    case 'draft':
      return FilePlus;
    case 'memoryNote':
      return BookOpenText;
    case 'reference':
      return referenceIcon(content.refKind);
    case 'gitCommit':
      return GitCommitHorizontal;
    case 'directory':
      return FolderTree;
    default:
      return CircleSlash; // saved by a later version
  }
}

function iconForMimeType(mimeType: string) {
  if (mimeType.startsWith('image/')) return Image;
  if (/zip|tar|gzip|x-7z|x-rar|compress/.test(mimeType)) return FileArchive;
  return mimeType.startsWith('text/') || mimeType === 'application/json' ? FileText : File;
}
