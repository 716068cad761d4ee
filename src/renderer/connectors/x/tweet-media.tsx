import { Picture } from './picture';
import type { XMedia } from './tweet-records';

const SINGLE_IMAGE_MAX_H = 300;
const MAX_MEDIA = 4;

interface TweetMediaProps {
  media: readonly XMedia[];
  /** A single picture ends a card, and has its width. */
  fullWidth?: boolean;
}

/** Room for the pictures of a tweet. It keeps its size when they arrive. */
export function TweetMedia({ media, fullWidth = false }: TweetMediaProps) {
  const shown = media.slice(0, MAX_MEDIA);
  const [first] = shown;
  if (!first) return null;
  const shell = 'border-line-faint rounded-card w-fit max-w-full overflow-hidden border';
  if (shown.length === 1) {
    const aspectRatio = aspectRatioOf(first);
    if (fullWidth)
      return (
        <div style={{ aspectRatio }} className="overflow-hidden rounded-b-[11px]">
          <Frame media={first} />
        </div>
      );
    return (
      <div className={shell}>
        <div style={{ aspectRatio, height: SINGLE_IMAGE_MAX_H }} className="max-w-full">
          <Frame media={first} />
        </div>
      </div>
    );
  }
  return (
    <div className={shell}>
      <div
        style={{ maxHeight: SINGLE_IMAGE_MAX_H }}
        className={`grid aspect-video grid-cols-2 gap-0.5 ${shown.length === 2 ? '' : 'grid-rows-2'} ${shown.length === 3 ? '*:first:row-span-2' : ''}`}
      >
        {shown.map((item, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a tweet may show one picture twice
          <Frame key={index} media={item} />
        ))}
      </div>
    </div>
  );
}

function aspectRatioOf({ width, height }: XMedia): number {
  return width && height ? Math.min(Math.max(width / height, 0.8), 1.91) : 16 / 9;
}

const Frame = ({ media: { url, previewImageUrl, altText = '' } }: { media: XMedia }) => (
  <div className="bg-surface-active relative size-full min-h-0">
    <Picture
      url={url ?? previewImageUrl}
      alt={altText}
      className="absolute inset-0 size-full object-cover"
      fallback={null}
    />
  </div>
);
