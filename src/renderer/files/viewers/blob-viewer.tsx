import { isPdfMime, isTextMime, MAX_PDF_PREVIEW_BYTES } from '@vorn/gateway-api/mime-types';
import { Download, FileX } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { HighlightedCodeBlock } from '../../code/highlighted-code-block';
import { Blank } from '../../components/ui/blank';
import { Button } from '../../components/ui/controls/button';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { saveBlob } from '../../components/ui/save-blob';
import type { BytesDoc } from '../../store/files/resource-doc';
import { blobRef } from '../../store/files/resource-ref';
import { useResource } from '../../store/files/use-resource';
import { SavableFile } from './file-card';
import { ImageViewer } from './image-viewer';
import { PdfViewer } from './pdf-viewer';
import { readTextPreview, type TextPreview } from './text-preview';
import { useKeyScroller } from './use-key-scroller';

interface BlobViewerProps {
  blobId: string;
  name: string;
  /** Empty if it isn't known. */
  mimeType: string;
}

/** Shows an attachment in the viewer for its type. Another attachment needs another `key`. */
export function BlobViewer({ blobId, name, mimeType }: BlobViewerProps) {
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
