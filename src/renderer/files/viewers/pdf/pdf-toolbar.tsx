import { Download, Minus, Plus } from 'lucide-react';
import { IconButton } from '../../../components/ui/controls/icon-button';
import { Tooltip } from '../../../components/ui/hover-details/tooltip';

const ZOOM_STEP = 1.25;

interface PdfToolbarProps {
  name: string;
  page: number;
  pageCount: number;
  scale: number;
  onZoom(factor: number): void;
  onFit(): void;
  onSave(): void;
}

/** Floats over the pages. */
export function PdfToolbar({ name, page, pageCount, scale, onZoom, onFit, onSave }: PdfToolbarProps) {
  return (
    <div className="border-line bg-popover-bg text-small text-muted shadow-popover absolute bottom-3 left-1/2 flex h-9 -translate-x-1/2 items-center rounded-full border px-1 whitespace-nowrap tabular-nums">
      <span className="px-2">
        {page} / {pageCount}
      </span>
      <Divider />
      <Tooltip message="Zoom out">
        <IconButton icon={Minus} aria-label="Zoom out" onClick={() => onZoom(1 / ZOOM_STEP)} />
      </Tooltip>
      <Tooltip message="Fit to width">
        <button
          type="button"
          aria-label={`${name} zoom — reset to fit`}
          onClick={onFit}
          className="hover:text-highlight duration-hover w-10 rounded-full text-center transition-colors"
        >
          {Math.round(scale * 100)}%
        </button>
      </Tooltip>
      <Tooltip message="Zoom in">
        <IconButton icon={Plus} aria-label="Zoom in" onClick={() => onZoom(ZOOM_STEP)} />
      </Tooltip>
      <Divider />
      <Tooltip message="Save">
        <IconButton icon={Download} aria-label={`Save ${name}`} onClick={onSave} />
      </Tooltip>
    </div>
  );
}

const Divider = () => <span className="bg-line mx-1 h-4 w-px" />;
