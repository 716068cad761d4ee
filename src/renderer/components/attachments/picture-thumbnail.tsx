/// <reference lib="esnext.typedarrays" />
import { useEffect, useState } from 'react';
import { encodeImage } from '../../store/composer/encode-image';
import { keepThumbnail, keptThumbnail } from './kept-thumbnails';

interface PictureProps {
  src: string;
  /** Called when the browser can't draw the picture. */
  onError?(): void;
}

/**
 * A picture that covers its tile. For pictures that are in the page's memory, a small copy is made and shown: while the
 * browser decodes a large one, it can draw nothing else in the window.
 */
export const PictureThumbnail = (props: PictureProps) => <Picture key={props.src} {...props} />;

function Picture({ src, onError }: PictureProps) {
  const [shown, setShown] = useState(src.startsWith('blob:') ? keptThumbnail(src) : src);
  useEffect(() => {
    if (shown) return;
    let isWanted = true;
    void shrink(src).then((url) => isWanted && setShown(url));
    return () => {
      isWanted = false;
    };
  }, [src, shown]);
  return shown && <img src={shown} alt="" draggable={false} onError={onError} className="size-full object-cover" />;
}

/** Pictures are reduced one after the other, since a transcript can show many. */
let last: Promise<unknown> = Promise.resolve();

function shrink(src: string): Promise<string> {
  const next = last.then(async () => {
    const source = await (await fetch(src)).blob();
    const small = await encodeImage({ source, type: 'image/webp', size: 'tile' });
    const url = `data:${small.type};base64,${(await small.bytes()).toBase64()}`;
    keepThumbnail(src, url);
    return url;
  });
  last = next.catch(() => {});
  return next.catch(() => src); // an SVG, or a file that the browser reports as undrawable
}
