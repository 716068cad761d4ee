import { type ComponentProps, useContext, useRef } from 'react';
import { ImageLightbox } from '../../components/ui/image-lightbox/image-lightbox';
import { useSharpImage } from '../../drawing/use-sharp-picture';
import { InLinkContext } from '../links/external-link';

export const IMAGE_MAX_WIDTH = 560;
export const IMAGE_MAX_HEIGHT = 520;

interface ZoomableImageProps extends Pick<ComponentProps<'img'>, 'loading' | 'onLoad' | 'onError'> {
  src: string;
  alt?: string;
  isOpen: boolean;
  onOpenChange(isOpen: boolean): void;
}

/** An image within a text. A click shows it over the whole window, unless the image stands in a link. */
export function ZoomableImage({ src, alt, isOpen, onOpenChange, ...loading }: ZoomableImageProps) {
  const ref = useRef<HTMLImageElement>(null);
  const image = (
    <img
      ref={ref}
      src={useSharpImage(src, ref)}
      alt={alt ?? ''}
      style={{ maxWidth: `min(${IMAGE_MAX_WIDTH}px, 100%)`, maxHeight: IMAGE_MAX_HEIGHT }}
      className="rounded-large"
      {...loading}
    />
  );
  if (useContext(InLinkContext)) return image;
  return (
    <>
      <button
        type="button"
        aria-label={alt || 'image'}
        onClick={() => onOpenChange(true)}
        className="rounded-large block max-w-full cursor-zoom-in"
      >
        {image}
      </button>
      {isOpen && <ImageLightbox src={src} alt={alt} onClose={() => onOpenChange(false)} />}
    </>
  );
}
