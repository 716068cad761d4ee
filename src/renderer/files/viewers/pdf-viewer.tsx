import { lazy, Suspense } from 'react';
import { LoadingBlank } from '../../components/ui/motion/loading-blank';
import './pdf/pdf-page.css'; // from the start: styles that come later are computed anew for the whole window

const PdfDocument = lazy(() => import('./pdf/pdf-document'));

interface PdfViewerProps {
  blob: Blob;
  /** Under which it is saved. */
  name: string;
}

/** Fills its place, a column, with the pages of a document. */
export const PdfViewer = (props: PdfViewerProps) => (
  <Suspense fallback={<LoadingBlank />}>
    <PdfDocument {...props} />
  </Suspense>
);
