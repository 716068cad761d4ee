import { FileX } from 'lucide-react';
import { Blank } from '../../../components/ui/blank';
import { LoadingBlank } from '../../../components/ui/motion/loading-blank';
import { saveBlob } from '../../../components/ui/save-blob';
import { SavableFile } from '../savable-file';
import { PdfPages } from './pdf-pages';
import { usePdf } from './use-pdf';

export default function PdfDocument({ blob, name }: { blob: Blob; name: string }) {
  const pdf = usePdf(blob);
  switch (pdf.kind) {
    case 'loading':
      return <LoadingBlank />;
    case 'error':
      return (
        <Blank icon={FileX}>{pdf.isEncrypted ? 'This PDF is password-protected.' : "Couldn't read this PDF."}</Blank>
      );
    case 'too long':
      return <SavableFile blob={blob} name={name} mimeType={blob.type} />;
    case 'ready':
      return <PdfPages doc={pdf.doc} sizes={pdf.sizes} name={name} onSave={() => saveBlob(blob, name)} />;
  }
}
