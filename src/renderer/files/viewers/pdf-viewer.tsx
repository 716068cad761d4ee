import { lazy, Suspense } from 'react';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import './pdf/pdf-page.css'; // not loaded later, when new styles would make the browser restyle the whole window

const PdfDocument = lazy(() => import('./pdf/pdf-document'));

interface PdfViewerProps {
  blob: Blob;
  /** The name under which the document is saved. */
  name: string;
}

/** Shows the pages of a document. Fills its container, a flex column. */
export const PdfViewer = (props: PdfViewerProps) => (
  <Suspense fallback={<LoadingBlank />}>
    <PdfDocument {...props} />
  </Suspense>
);
