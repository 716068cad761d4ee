import type { ComponentType } from 'react';
import { Contained } from '../components/ui/error-boundary';
import { AttachmentTabView } from '../files/viewers/attachment-tab-view';
import { GitCommitView } from '../git/commit/commit-view';
import { FileLinkContext } from '../store/file-link';
import { useThreadLinks } from '../store/side-panel/open-from-message';
import { contentIdentity, type FileContent, type SidePanelContent } from '../store/side-panel/side-panel-content';
import type { SidePanelTabRecord } from '../store/side-panel/side-panel-slice';
import { DraftFileView } from './files/draft-file-view';
import { FileViewer } from './files/file-viewer';
import { MemoryNoteViewer } from './memory-note-viewer';
import { ReferenceViewer } from './reference-viewer';
import { AutomationTabView } from './schedules/automation-tab-view';
import { TimerTabView } from './schedules/timer-tab-view';
import { SubagentTabView } from './subagent-tab-view';
import { TerminalPanel } from './terminal/job-tab-view';
import { ToolTerminalTabView } from './terminal/tool-terminal-tab-view';

type Kind = SidePanelContent['kind'];

interface TabViewProps<Content> {
  /** The thread in view. All threads of its workspace share the tab. */
  threadId: string;
  tabId: string;
  content: Content;
  /** The tab is in view. Others stay mounted for a while. */
  isActive: boolean;
}

/** The view of a tab for each kind of content. */
const TAB_VIEWS: { [K in Kind]?: ComponentType<TabViewProps<SidePanelContent & { kind: K }>> } = {
  file: FileTab,
  directory: FileTab,
  reference: ({ threadId, content: { refKind, refKey } }) => (
    <ReferenceViewer threadId={threadId} refKind={refKind} refKey={refKey} />
  ),
  blob: BlobTab,
  draft: DraftTab,
  gitCommit: CommitTab,
  timer: ({ threadId, content }) => <TimerTabView threadId={threadId} triggerId={content.triggerId} />,
  automation: ({ threadId, content }) => <AutomationTabView threadId={threadId} automationId={content.automationId} />,
  job: ({ content }) => <TerminalPanel jobId={content.jobId} />,
  toolTerminal: ({ content }) => <ToolTerminalTabView threadId={content.threadId} toolUseId={content.toolUseId} />,
  subagent: ({ threadId, tabId, content }) => (
    <SubagentTabView threadId={threadId} tabId={tabId} childId={content.childId} />
  ),
  memoryNote: MemoryNoteTab,
};

/**
 * Returns the view's React key, which changes when the tab shows something else. The view of attachments stays, since
 * it leads from one to the next.
 */
const viewKey = (content: SidePanelContent) => (content.kind === 'blob' ? content.kind : contentIdentity(content));

interface TabContentProps {
  threadId: string;
  tab: SidePanelTabRecord;
  isActive: boolean;
}

/**
 * Shows a tab's content. Tabs are restored after a restart, so one that can't be drawn must not take the window or the
 * tab bar with it.
 */
export function TabContent({ threadId, tab: { id, content }, isActive }: TabContentProps) {
  const View = TAB_VIEWS[content.kind] as ComponentType<TabViewProps<SidePanelContent>> | undefined;
  return (
    <Contained key={viewKey(content)}>
      {View && <View threadId={threadId} tabId={id} content={content} isActive={isActive} />}
    </Contained>
  );
}

function FileTab({ threadId, tabId, content: { path, deviceId, kind } }: TabViewProps<FileContent>) {
  return <FileViewer {...{ threadId, tabId, path, kind }} deviceId={deviceId ?? null} />;
}

function DraftTab({
  threadId,
  tabId,
  content: { draftId, dir, deviceId },
}: TabViewProps<SidePanelContent & { kind: 'draft' }>) {
  return <DraftFileView {...{ threadId, tabId, draftId, dir }} deviceId={deviceId ?? null} />;
}

function CommitTab({ content: { deviceId, path, oid } }: TabViewProps<SidePanelContent & { kind: 'gitCommit' }>) {
  return <GitCommitView target={{ deviceId, workdir: path }} oid={oid} />;
}

/** Notes link to other notes. */
function MemoryNoteTab({ threadId, content: { path } }: TabViewProps<SidePanelContent & { kind: 'memoryNote' }>) {
  return (
    <FileLinkContext value={useThreadLinks(threadId)}>
      <MemoryNoteViewer path={path} />
    </FileLinkContext>
  );
}

function BlobTab({
  isActive,
  content: { kind: _, ...blob },
  ...tab
}: TabViewProps<SidePanelContent & { kind: 'blob' }>) {
  return <AttachmentTabView {...tab} {...blob} active={isActive} />;
}
