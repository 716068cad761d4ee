import { useState } from 'react';
import { useImageZoom } from '../../components/ui/image-lightbox/use-image-zoom';
import { originalOf } from '../../drawing/originals';
import { SavableFile } from './no-preview';

interface ImageViewerProps {
  /** The object URL of a file that is in memory. */
  src: string;
  alt: string;
}

/**
 * Shows a picture as large as its container, a flex column, allows. It can be zoomed and panned. Another picture needs
 * another `key`.
 */
export function ImageViewer({ src, alt }: ImageViewerProps) {
  const [undrawable, setUndrawable] = useState<Blob | null>(null);
  if (undrawable) return <SavableFile blob={undrawable} name={alt} mimeType={undrawable.type} />;
  const giveUp = async () => setUndrawable(await originalOf(src));
  return <Picture src={src} alt={alt} onError={() => void giveUp()} />;
}

function Picture({ src, alt, onError }: ImageViewerProps & { onError(): void }) {
  const zoom = useImageZoom(src);
  const { zoomedWidth } = zoom;
  const cursor = zoom.dragging ? 'cursor-grabbing' : zoom.pannable ? 'cursor-grab' : '';
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a double-click only zooms
    <div
      ref={zoom.containerRef}
      onDoubleClick={({ clientX, clientY }) => zoom.toggleNaturalSize(clientX, clientY)}
      onPointerDown={zoom.onPointerDown}
      onPointerMove={zoom.onPointerMove}
      onPointerUp={zoom.onPointerUp}
      onPointerCancel={zoom.onPointerCancel}
      className={`flex min-h-0 grow overflow-auto p-4 ${cursor}`}
    >
      <img
        ref={zoom.imgRef}
        src={zoom.src}
        alt={alt}
        decoding="async" // else nothing of the window is drawn meanwhile
        draggable={false}
        onLoad={zoom.onImgLoad}
        onError={onError}
        style={{ width: zoomedWidth }}
        className={`m-auto block shrink-0 ${zoomedWidth === undefined ? 'max-h-full max-w-full' : 'max-w-none'}`}
      />
    </div>
  );
}
