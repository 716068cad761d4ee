/*
 * Opens one SVG picture in the viewer from two kinds of address, a blob URL and a data URL, and
 * mounts the viewer only while an address is set.
 */
import { useState } from 'react';
import { Line } from '../../../gallery/line';
import { Button } from '../controls/button';
import { ImageLightbox } from './image-lightbox';

export const title = 'Image viewer';

const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="1600" height="1000">
  <rect width="1600" height="1000" fill="#d9d4c7"/><circle cx="1180" cy="320" r="130" fill="#df6604"/>
  <path d="M0 800 420 430 760 760 1010 560 1600 900V1000H0Z" fill="#484847"/></svg>`;

export default function ImageSamples() {
  const [src, setSrc] = useState<string | null>(null);
  const close = () => {
    // A blob URL keeps its blob in memory until it is revoked, whereas a data URL holds nothing to
    // release.
    if (src?.startsWith('blob:')) URL.revokeObjectURL(src);
    setSrc(null);
  };
  return (
    <Line>
      <Button onClick={() => setSrc(URL.createObjectURL(new Blob([PICTURE], { type: 'image/svg+xml' })))}>
        Open an own image
      </Button>
      <Button onClick={() => setSrc(`data:image/svg+xml,${encodeURIComponent(PICTURE)}`)}>Open a linked one</Button>
      {src && <ImageLightbox src={src} alt="Coast at dusk" onClose={close} />}
    </Line>
  );
}
