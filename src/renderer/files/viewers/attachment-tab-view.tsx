import { workspaceKeyForThread } from '@vorn/client-core/threads/thread-selectors';
import { selectWorkspaceBlobs } from '@vorn/client-core/workspaces/workspace-contents-slice';
import { isPdfMime, isTextMime, MAX_PDF_PREVIEW_BYTES } from '@vorn/gateway-api/mime-types';
import { ChevronDown, ChevronUp, Download, FileX } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { HighlightedCodeBlock } from '../../code/highlighted-code-block';
import { Blank } from '../../components/ui/blank';
import { Button } from '../../components/ui/controls/button';
import { IconButton } from '../../components/ui/controls/icon-button';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { saveBlob } from '../../components/ui/save-blob';
import { useStore } from '../../store/app-store';
import type { BytesDoc } from '../../store/files/resource-doc';
import { blobRef } from '../../store/files/resource-ref';
import { useResource } from '../../store/files/use-resource';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { selectSidePanelForThread } from '../../store/side-panel/side-panel-slice';
import { readableName } from '../readable-name';
import { type AttachmentCursor, type AttachmentStep, attachmentCursor } from './attachment-steps';
import { ImageViewer } from './image-viewer';
import { SavableFile } from './no-preview';
import { PdfViewer } from './pdf-viewer';
import { readTextPreview, type TextPreview } from './text-preview';
import { KEY_SCROLLER, useKeyScroller } from './use-key-scroller';

const STEP_KEYS = new Map<string, 'prev' | 'next'>([
  ['ArrowUp', 'prev'],
  ['ArrowLeft', 'prev'],
  ['ArrowDown', 'next'],
  ['ArrowRight', 'next'],
]);

interface AttachmentTabViewProps {
  threadId: string;
  tabId: string;
  /** The tab is in view. */
  active: boolean;
  blobId: string;
  name: string;
  /** Empty if it wasn't known when the tab was opened. */
  mimeType: string;
}

/** Shows an attachment, with buttons that lead to the workspace's others. */
export function AttachmentTabView({ threadId, tabId, active, blobId, name, mimeType }: AttachmentTabViewProps) {
  const root = useRef<HTMLElement>(null);
  const workspaceKey = useVornStore((state) => workspaceKeyForThread(state, threadId));
  const blobs = useVornStore((state) => selectWorkspaceBlobs(state, workspaceKey));
  const { tabs } = useStore((state) => selectSidePanelForThread(state, threadId));
  useEffect(() => void vornStore().getState().fetchWorkspaceBlobs(workspaceKey), [workspaceKey]);

  const cursor = attachmentCursor(blobs, tabs, blobId);
  const canStep = cursor.index !== -1 && cursor.total > 1;

  const go = (step: AttachmentStep | null) => {
    const { selectSidePanelTab, replaceSidePanelTab } = useStore.getState();
    if (step?.kind === 'select') selectSidePanelTab(threadId, step.tabId);
    if (step?.kind !== 'replace') return;
    const { blobId, name, mimeType } = step.blob;
    replaceSidePanelTab(threadId, tabId, { kind: 'blob', blobId, name, mimeType }, name);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const direction = STEP_KEYS.get(event.key);
    const hasModifier = event.metaKey || event.ctrlKey || event.altKey || event.shiftKey;
    if (!direction || hasModifier || !canStep || !mimeType.startsWith('image/')) return;
    event.preventDefault();
    go(cursor[direction]);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attachment takes the focus anew
  useEffect(() => {
    const { current: view } = root;
    const { activeElement: focused } = document;
    if (!active || !view) return;
    const isFree = !focused || focused === document.body || focused.closest('[data-side-panel]');
    // The button that led here, for example, keeps the focus.
    const isUsed = view.contains(focused) && !focused?.matches(':disabled');
    if (isFree && !isUsed) (view.querySelector<HTMLElement>(KEY_SCROLLER) ?? view).focus({ preventScroll: true });
  }, [active, blobId]);

  return (
    <section
      ref={root}
      aria-label={name}
      tabIndex={canStep ? 0 : -1}
      onKeyDown={onKeyDown}
      className="flex min-h-0 grow flex-col outline-none"
    >
      {canStep && <Steps cursor={cursor} name={name} go={go} />}
      <BlobViewer key={blobId} blobId={blobId} name={name} mimeType={mimeType} />
    </section>
  );
}

interface StepsProps {
  cursor: AttachmentCursor;
  name: string;
  go(step: AttachmentStep | null): void;
}

const Steps = ({ cursor: { index, total, prev, next }, name, go }: StepsProps) => (
  <div className="border-line-faint h-band text-normal flex shrink-0 items-center gap-0.5 border-b px-2">
    <Tooltip message="Previous attachment" placement="below">
      <IconButton icon={ChevronUp} aria-label="Previous attachment" disabled={!prev} onClick={() => go(prev)} />
    </Tooltip>
    <Tooltip message="Next attachment" placement="below">
      <IconButton icon={ChevronDown} aria-label="Next attachment" disabled={!next} onClick={() => go(next)} />
    </Tooltip>
    <span className="text-highlight min-w-0 grow truncate pl-1.5">{readableName(name)}</span>
    <span className="text-small text-faint pr-1 tabular-nums">
      {index + 1} / {total}
    </span>
  </div>
);

interface BlobViewerProps {
  blobId: string;
  name: string;
  /** Empty if it isn't known. */
  mimeType: string;
}

/** Shows an attachment in the viewer for its type. Another attachment needs another `key`. */
function BlobViewer({ blobId, name, mimeType }: BlobViewerProps) {
  const { doc, failure, status } = useResource(blobRef(blobId));
  if (doc?.kind === 'bytes') return <Content {...doc} name={name} tabMimeType={mimeType} />;
  if (status === 'idle' && (doc || failure)) return <Blank icon={FileX}>Couldn't load this attachment.</Blank>;
  return <LoadingBlank />;
}

interface ContentProps extends Pick<BytesDoc, 'blob' | 'objectUrl'> {
  name: string;
  tabMimeType: string;
}

function Content({ blob, objectUrl, name, tabMimeType }: ContentProps) {
  const type = blob.type || tabMimeType;
  if (type.startsWith('image/')) return <ImageViewer key={objectUrl} src={objectUrl} alt={name} />;
  if (isPdfMime(type) && blob.size <= MAX_PDF_PREVIEW_BYTES) return <PdfViewer blob={blob} name={name} />;
  const card = <SavableFile blob={blob} name={name} mimeType={tabMimeType} />;
  return isTextMime(type) ? <TextContent blob={blob} name={name} fallback={card} /> : card;
}

function TextContent({ blob, name, fallback }: { blob: Blob; name: string; fallback: ReactNode }) {
  const [preview, setPreview] = useState<TextPreview | 'none' | null>(null);
  useEffect(() => {
    let isWanted = true;
    void readTextPreview(blob).then((text) => isWanted && setPreview(text ?? 'none'));
    return () => {
      isWanted = false;
    };
  }, [blob]);
  if (preview === null) return <LoadingBlank />;
  if (preview === 'none') return fallback;
  return <Text {...preview} name={name} onSave={() => saveBlob(blob, name)} />;
}

function Text({ content, isTruncated, name, onSave }: TextPreview & { name: string; onSave(): void }) {
  return (
    <div {...useKeyScroller()} className="min-h-0 grow overflow-auto outline-none">
      <HighlightedCodeBlock filename={name} contents={content} lineNumbers />
      {isTruncated && (
        <div className="border-line-faint text-small text-dim flex items-center justify-between gap-2 border-t py-1.5 pr-2 pl-3">
          Preview truncated.
          <Button icon={Download} onClick={onSave}>
            Save full file
          </Button>
        </div>
      )}
    </div>
  );
}
