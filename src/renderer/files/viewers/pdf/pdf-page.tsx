import './pdf-page.css';
import type { PageDrawer } from './page-drawer';
import type { Box, Page } from './page-layout';
import { densityOf, PagePicture } from './page-picture';
import { PageText } from './page-text';

interface PdfPageProps {
  drawer: PageDrawer;
  page: Page;
  scale: number;
  /** The part in view. */
  view: Box;
}

/** The picture of a page, and over it the page's text, which is invisible but can be selected. */
export function PdfPage({ drawer, page, scale, view }: PdfPageProps) {
  const { pageNumber, width, height } = page;
  return (
    <div
      role="img"
      aria-label={`Page ${pageNumber}`}
      className="shadow-raised relative shrink-0 overflow-clip bg-white"
      style={{ width, height }}
    >
      <PagePicture drawer={drawer} page={page} scale={scale} part={{ x: 0, y: 0, width, height }} />
      {densityOf(page) < devicePixelRatio && view.width * view.height > 0 && (
        <PagePicture drawer={drawer} page={page} scale={scale} part={view} />
      )}
      <div className="pdf-text" style={{ width: width / scale, height: height / scale, transform: `scale(${scale})` }}>
        <PageText drawer={drawer} pageNumber={pageNumber} />
      </div>
    </div>
  );
}
