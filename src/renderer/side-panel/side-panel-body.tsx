import { fsRead } from '@vorn/toolbox-protocol/files';
import { useCallback, useMemo } from 'react';
import { HighlightedCodeBlock } from '../code/highlighted-code-block';
import type { Place } from '../files/files';
import { Folder } from '../files/folder';
import { FromDevice } from '../files/from-device';
import { EmbeddedReferenceCards } from '../markdown/citations/embedded-reference-cards';
import { useMarkdownSources } from '../markdown/sources';
import { useStore } from '../store/app-store';
import { type FileContent, openTabForTarget, type SidePanelContent } from '../store/side-panel/side-panel-content';
import { selectSidePanelForThread } from '../store/side-panel/side-panel-slice';
import { Button } from '../workbench/controls';

/** The selected tab, to read. */
export function SidePanelBody({ threadId }: { threadId: string }) {
  const tab = useStore((state) => {
    const { tabs, activeTabId } = selectSidePanelForThread(state, threadId);
    return tabs.find(({ id }) => id === activeTabId);
  });
  if (!tab) return <p className="p-4">What a message mentions opens here.</p>;
  const { closeSidePanelTab, navigateSidePanelTab, setSidePanelOpen } = useStore.getState();
  const close = () => {
    setSidePanelOpen(threadId, false); // else the tab before it would show
    closeSidePanelTab(threadId, tab.id);
  };
  const show = (surface: 'file' | 'directory', place: Place) => {
    const { content, label } = openTabForTarget({ surface, ...place });
    navigateSidePanelTab(threadId, tab.id, content, label);
  };
  return (
    <aside aria-label="Side panel" className="flex min-h-0 grow flex-col gap-2 overflow-auto p-4">
      <header className="flex items-center gap-2">
        <h2 className="text-highlight grow truncate">{tab.label}</h2>
        <Button name="Close" onClick={close} />
      </header>
      <Content content={tab.content} onShow={show} />
    </aside>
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
      return <Path key={content.path} content={content} onShow={onShow} />;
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
  const { doc, hasFailed } = useMarkdownSources().useBlobContent(blobId);
  if (doc?.kind === 'bytes') {
    return (
      <a href={doc.objectUrl} download={name} className="underline">
        Save
      </a>
    );
  }
  return <p role="status">{hasFailed ? 'This file is not available.' : 'Loading …'}</p>;
}
