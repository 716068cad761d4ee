import { Image } from 'lucide-react';
import { createContext, useContext, useState } from 'react';
import { ZoomableImage } from './zoomable-image';

/** Whether images of other sites may be loaded. */
export const ExternalImagesContext = createContext(false);

interface MarkdownImageProps {
  src: string | undefined;
  alt: string | undefined;
}

export function MarkdownImage({ src, alt }: MarkdownImageProps) {
  const mayLoad = useContext(ExternalImagesContext);
  if (!src) return null;
  if (mayLoad && src.startsWith('https://')) return <ExternalImage key={src} src={src} alt={alt} />;
  return <ImageChip alt={alt} />;
}

function ExternalImage({ src, alt }: { src: string; alt: string | undefined }) {
  const [hasFailed, setHasFailed] = useState(false);
  const [isOpen, setIsOpen] = useState(false);
  if (hasFailed) return <ImageChip alt={alt} />;
  return (
    <span className="my-2 block">
      <ZoomableImage
        src={src}
        alt={alt}
        loading="lazy"
        onError={() => setHasFailed(true)}
        isOpen={isOpen}
        onOpenChange={setIsOpen}
      />
    </span>
  );
}

function ImageChip({ alt }: { alt: string | undefined }) {
  return (
    // no flex container, since its words would be copied as a line of their own
    <span className="border-line-faint text-muted text-small inline-block max-w-full truncate rounded-full border px-2 align-middle">
      <Image size={12} className="mr-1 inline align-[-2px]" />
      {alt || 'image'}
    </span>
  );
}
