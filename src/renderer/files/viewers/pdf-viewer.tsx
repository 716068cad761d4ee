import { FileX } from 'lucide-react';
import { Blank } from '../../components/ui/blank';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import { saveBlob } from '../../components/ui/save-blob';
import { SavableFile } from './no-preview';
import { PdfPages } from './pdf/pdf-pages';
import { usePdf } from './pdf/use-pdf';

interface PdfViewerProps {
  blob: Blob;
  /** The name under which the document is saved. */
  name: string;
}

/** Shows the pages of a document. Fills its container, a flex column. */
export function PdfViewer({ blob, name }: PdfViewerProps) {
  const pdf = usePdf(blob);
  switch (pdf.kind) {
    case 'loading':
      return <LoadingBlank />;
    case 'error':
      return (
        <Blank icon={FileX}>{pdf.isEncrypted ? 'This PDF is password-protected.' : "Couldn't read this PDF."}</Blank>
      );
    case 'undrawable':
      return <SavableFile blob={blob} name={name} mimeType={blob.type} />;
    case 'ready':
      return <PdfPages frame={pdf.frame} sizes={pdf.sizes} name={name} onSave={() => saveBlob(blob, name)} />;
  }
}
