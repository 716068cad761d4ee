import { encodeImage } from '../../store/composer/encode-image';
import { useThumbnail } from './use-thumbnail';

interface PictureProps {
  /** Another picture needs another `key`. */
  src: string;
  /** Called when the browser can't draw the picture. */
  onError?(): void;
}

/**
 * A picture that covers its tile. For pictures that are in the page's memory, a small copy is made and shown: while the
 * browser decodes a large one, it can draw nothing else in the window.
 */
export const PictureThumbnail = (props: PictureProps) =>
  props.src.startsWith('blob:') ? <SmallCopy {...props} /> : <Picture {...props} />;

function SmallCopy({ src, onError }: PictureProps) {
  const copy = useThumbnail(src, shrink);
  // There is none of an SVG, or of a file that the browser then reports as undrawable.
  return copy !== undefined && <Picture src={copy ?? src} onError={onError} />;
}

const Picture = ({ src, onError }: PictureProps) => (
  <img src={src} alt="" draggable={false} onError={onError} className="size-full object-cover" />
);

/** Pictures are reduced one after the other, since a transcript can show many. */
let last: Promise<unknown> = Promise.resolve();

function shrink(src: string): Promise<Blob> {
  const next = last.then(async () => {
    const source = await (await fetch(src)).blob();
    return encodeImage({ source, type: 'image/webp', size: 'tile' });
  });
  last = next.catch(() => {});
  return next;
}
