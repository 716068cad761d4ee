import { type ReactNode, useState } from 'react';
import { Tooltip } from '../ui/hover-details/tooltip';
import { ImageLightbox } from '../ui/image-lightbox/image-lightbox';
import { PictureThumbnail } from './picture-thumbnail';

interface ImageTileProps {
  /** Empty while there is nothing to show. */
  src: string;
  alt?: string;
  /** Drawn over the picture. */
  overlay?: ReactNode;
  /** Called when the browser can't draw the picture. */
  onError?(): void;
  /** Called when the picture begins or ceases to fill the window. */
  onOpenChange?(isOpen: boolean): void;
}

/** A picture that fills its tile. A click shows it in the whole window. */
export function ImageTile({ src, alt, overlay, onError, onOpenChange }: ImageTileProps) {
  const [isOpen, setIsOpen] = useState(false);
  const open = (next: boolean) => {
    setIsOpen(next);
    onOpenChange?.(next);
  };
  const label = alt || 'attachment';
  return (
    <>
      {src ? (
        <Tooltip message={alt} placement="below" delay={1000} disabled={!alt}>
          <button
            type="button"
            aria-label={label}
            onClick={() => open(true)}
            className="rounded-large border-line-faint size-full cursor-zoom-in overflow-hidden border"
          >
            <PictureThumbnail key={src} src={src} onError={onError} />
          </button>
        </Tooltip>
      ) : (
        <span role="img" aria-label={label} className="bg-surface-active rounded-large block size-full" />
      )}
      {overlay}
      {isOpen && <ImageLightbox src={src} alt={alt} onClose={() => open(false)} />}
    </>
  );
}
