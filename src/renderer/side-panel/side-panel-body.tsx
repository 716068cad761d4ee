import { fsRead } from '@vorn/toolbox-protocol/files';
import { useCallback, useMemo } from 'react';
import { HighlightedCodeBlock } from '../code/highlighted-code-block';
import { KeptLayer, useLatestActive } from '../components/ui/kept-layers';
import type { Place } from '../files/files';
import { Folder } from '../files/folder';
import { FromDevice } from '../files/from-device';
import { EmbeddedReferenceCards } from '../markdown/citations/embedded-reference-cards';
import { useMarkdownSources } from '../markdown/sources';
import { useStore } from '../store/app-store';
import { type FileContent, openTabForTarget, type SidePanelContent } from '../store/side-panel/side-panel-content';
import { fileTabKey, type SidePanelTabRecord, selectSidePanelForThread } from '../store/side-panel/side-panel-slice';

const TAB_CACHE_LIMIT = 10;

/** What the panel shows of the thread's workspace. The latest tabs stay mounted. */
export function SidePanelBody({ threadId }: { threadId: string }) {
  const { tabs, activeTabId } = useStore((state) => selectSidePanelForThread(state, threadId));
  const mounted = useLatestActive(activeTabId, TAB_CACHE_LIMIT);
  const shown = tabs.filter(({ id }) => mounted.includes(id)).sort((a, b) => (a.id < b.id ? -1 : 1));
  return (
    <div className="relative min-h-0 grow">
      {shown.map((tab) => (
        <KeptLayer key={tab.id} isActive={tab.id === activeTabId}>
          <TabContent threadId={threadId} tab={tab} />
        </KeptLayer>
      ))}
      {!tabs.some(({ id }) => id === activeTabId) && <p className="p-4">What a message mentions opens here.</p>}
    </div>
  );
}

function TabContent({ threadId, tab }: { threadId: string; tab: SidePanelTabRecord }) {
  const show = (surface: 'file' | 'directory', place: Place) => {
    const { content, label } = openTabForTarget({ surface, ...place });
    useStore.getState().navigateSidePanelTab(threadId, tab.id, content, label);
  };
  return (
    <div role="tabpanel" aria-label={tab.label} className="h-full overflow-auto p-4">
      <Content content={tab.content} onShow={show} />
    </div>
  );
}

interface ContentProps {
  content: SidePanelContent;
  onShow: (surface: 'file' | 'directory', place: Place) => void;
}

function Content({ content, onShow }: ContentProps) {
  switch (content.kind) {
    case 'file':
    case 'directory':
      return <Path key={fileTabKey(content.deviceId, content.path)} content={content} onShow={onShow} />;
    case 'reference':
      return <EmbeddedReferenceCards citeKeys={[`${content.refKind}:${content.refKey}`]} />;
    case 'blob':
      return <StoredFile blobId={content.blobId} name={content.name} />;
    default:
      return <p>This can't be shown here.</p>;
  }
}

function Path({ content, onShow }: ContentProps & { content: FileContent }) {
  const { kind, path, deviceId = null } = content;
  const place = useMemo(() => ({ deviceId, path }), [deviceId, path]);
  const read = useCallback(() => fsRead(deviceId, { path }), [deviceId, path]);
  if (kind === 'directory') {
    return (
      <Folder folder={place} onFolder={(next) => onShow('directory', next)} onFile={(next) => onShow('file', next)} />
    );
  }
  return (
    <FromDevice read={read}>
      {(answer) =>
        answer.variant === 'text' ? (
          <HighlightedCodeBlock filename={path} contents={answer.content} lineNumbers />
        ) : (
          <p>{answer.variant === 'not_found' ? 'This file is not there.' : 'This is no text that can be shown.'}</p>
        )
      }
    </FromDevice>
  );
}

function StoredFile({ blobId, name }: { blobId: string; name: string }) {
  const { doc, failure } = useMarkdownSources().useBlobContent(blobId);
  if (doc?.kind === 'bytes') {
    return (
      <a href={doc.objectUrl} download={name} className="underline">
        Save
      </a>
    );
  }
  return <p role="status">{doc || failure ? 'This file is not available.' : 'Loading …'}</p>;
}
