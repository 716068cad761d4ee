/// <reference lib="esnext.typedarrays" />
import { useEffect, useState } from 'react';
import { encodeImage } from '../../store/composer/encode-image';
import { keepThumbnail, keptThumbnail } from './kept-thumbnails';

interface PictureProps {
  src: string;
  /** The browser cannot draw it. */
  onError?(): void;
}

/**
 * A picture that covers its tile. Of one that the page itself holds, a small copy is drawn: nothing else in the window
 * could be drawn while the browser decodes a large one.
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

/** One after the other: a transcript can show many. */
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
  return next.catch(() => src); // a drawing, or something that the browser says it cannot draw
}
