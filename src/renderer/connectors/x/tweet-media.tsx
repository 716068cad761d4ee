import { OutsidePicture } from '../outside-picture';
import type { XMedia } from './x-answers';

const SINGLE_IMAGE_MAX_H = 300;

/** The grids for one to four pictures. Further pictures are not shown. */
const GRIDS = ['', 'grid-cols-2', 'grid-cols-2 grid-rows-2 *:first:row-span-2', 'grid-cols-2 grid-rows-2'];

interface TweetMediaProps {
  media: readonly XMedia[];
  /** Whether the pictures are as wide as the card, which they end. */
  fullWidth?: boolean;
}

/** The pictures of a tweet. Their space is reserved while they load. */
export function TweetMedia({ media, fullWidth = false }: TweetMediaProps) {
  const shown = media.slice(0, GRIDS.length);
  const [first] = shown;
  if (!first) return null;
  const aspectRatio = shown.length === 1 ? aspectRatioOf(first) : 16 / 9;
  const size = shown.length === 1 ? { height: SINGLE_IMAGE_MAX_H } : { width: SINGLE_IMAGE_MAX_H * aspectRatio };
  return (
    <div
      className={`overflow-hidden ${fullWidth ? 'rounded-b-[11px]' : 'border-line-faint rounded-card w-fit max-w-full border'}`}
    >
      <div
        style={{ aspectRatio, ...(fullWidth ? {} : size) }}
        className={`grid max-w-full gap-0.5 ${GRIDS[shown.length - 1]}`}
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
    <OutsidePicture
      url={url ?? previewImageUrl}
      alt={altText}
      className="absolute inset-0 size-full object-cover"
      fallback={null}
    />
  </div>
);
