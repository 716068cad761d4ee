/*
 * Lays the image in a scroll box over the window and decides which keys and presses close, zoom or
 * pan it. `useImageZoom` holds the scale and the drag, and works through the two refs that are
 * attached here to the layer and the image. A click closes only if it is settled, didn't end a
 * drag and lies beside the image; a settled double click on the image switches between fitted and
 * natural size.
 */
import type { MouseEvent } from 'react';
import { useSettled } from '../../../keys/settled';
import { useWindowKeys } from '../../../keys/use-window-keys';
import { useHeldFocus } from '../dialogs/use-held-focus';
import { FloatingLayer } from '../floating-layer';
import { moveFocusWithin } from '../move-focus';
import { ImageActionButtons } from './image-actions';
import { useImageZoom } from './use-image-zoom';

interface ImageLightboxProps {
  src: string;
  alt?: string;
  onClose(): void;
}

/** Shows an image over the whole window. */
export function ImageLightbox({ src, alt, onClose }: ImageLightboxProps) {
  // The image shows `zoom.src`, which may be a sharper drawing, but the buttons get the `src` of
  // the props, by which the original is found.
  const zoom = useImageZoom(src);
  const { containerRef: layer, imgRef, zoomedWidth } = zoom;
  useHeldFocus(layer);
  useWindowKeys('imageViewer', (event) => {
    if (event.key === 'Escape') onClose();
    else if (event.key === 'Tab' && !event.ctrlKey && layer.current) moveFocusWithin([layer.current], event.shiftKey);
    else return false;
    return true;
  });

  // Goes by position, since a captured pointer can make the layer the target of a click on the
  // image.
  const isOnImage = ({ clientX, clientY }: MouseEvent) => {
    const { left, right, top, bottom } = imgRef.current?.getBoundingClientRect() ?? new DOMRect();
    return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
  };
  const isSettled = useSettled(src); // else a double click on a small picture would also close or enlarge the large one
  // An image that is dragged is pannable as well, so dragging is asked first.
  const cursor = zoom.dragging ? 'cursor-grabbing' : zoom.pannable ? 'cursor-grab' : '';
  return (
    <FloatingLayer
      ref={layer}
      focusBorrower={layer}
      role="dialog"
      aria-modal="true"
      aria-label={alt || 'image'}
      tabIndex={-1}
      onClick={(event) => {
        if (isSettled(event.nativeEvent) && !zoom.wasDrag() && !isOnImage(event)) onClose();
      }}
      onDoubleClick={(event) => {
        if (isSettled(event.nativeEvent) && isOnImage(event)) zoom.toggleNaturalSize(event.clientX, event.clientY);
      }}
      onPointerDown={zoom.onPointerDown}
      onPointerMove={zoom.onPointerMove}
      onPointerUp={zoom.onPointerUp}
      onPointerCancel={zoom.onPointerCancel}
      className={`z-dialog fixed inset-0 flex overflow-auto bg-black/70 p-8 outline-none ${cursor}`}
    >
      <div className="relative m-auto shrink-0">
        <img
          ref={imgRef}
          src={zoom.src}
          alt={alt || 'image'}
          draggable={false}
          onLoad={zoom.onImgLoad}
          style={{ width: zoomedWidth }}
          className={`rounded-large block ${zoomedWidth === undefined ? 'max-h-[65vh] max-w-[55vw]' : 'max-w-none'}`}
        />
        <ImageActionButtons src={src} filenameHint={alt} className="absolute top-2 right-4" />
      </div>
    </FloatingLayer>
  );
}
