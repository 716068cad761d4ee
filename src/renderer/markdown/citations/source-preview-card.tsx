import { type ComponentProps, type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react';
import { useHoverState } from '../../components/ui/hover-details/hover-group';
import { PreviewCard } from '../../references/preview-card';
import { Favicon, SourceChip } from '../images/favicon';
import { useLinkImage } from '../images/use-link-image';
import { SiteLine } from './site-line';
import type { WebHit } from './web-hit';

const HOVER_DELAY_MS = 1000;

interface SourceHoverPreviewProps {
  hit: WebHit;
  /** Why the page could not be read. */
  error?: string | null;
  previewKey: string;
  /** The `previewKey` of the open preview among its neighbours. Their common parent keeps it. */
  activeKey: string | null;
  onActivate(key: string): void;
  hoverDelayMs?: number;
  className?: string;
  style?: CSSProperties;
  children: ReactNode;
}

/** Describes a page once the pointer has rested on the children. */
export function SourceHoverPreview({
  hit,
  error = null,
  previewKey,
  activeKey,
  onActivate,
  hoverDelayMs = HOVER_DELAY_MS,
  className,
  style,
  children,
}: SourceHoverPreviewProps) {
  const group = useHoverState();
  const trigger = useRef<HTMLSpanElement>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [opening, setOpening] = useState({ placement: 'bottom' as 'top' | 'bottom', isHandover: false });
  useEffect(() => () => clearTimeout(timer.current), []);
  // Loaded before the card opens, so that the card keeps its width.
  const picture = useLinkImage(error === null ? hit.image : null);
  const [brokenPicture, setBrokenPicture] = useState<string | null>(null);

  const open = () => {
    group?.setHasHoveredLongEnough(true);
    setOpening({ placement: sideWithRoom(trigger.current), isHandover: activeKey !== null });
    onActivate(previewKey);
  };
  const enter = () => {
    if (group?.hasHoveredLongEnough) open();
    else timer.current = setTimeout(open, hoverDelayMs);
  };

  return (
    <span
      ref={trigger}
      className={className}
      style={style}
      onPointerEnter={enter}
      onPointerLeave={() => clearTimeout(timer.current)}
    >
      {children}
      {activeKey === previewKey && (
        <SourcePreview
          hit={hit}
          error={error}
          picture={picture === brokenPicture ? null : picture}
          onPictureError={() => setBrokenPicture(picture)}
          anchor={trigger}
          {...opening}
        />
      )}
    </span>
  );
}

/** Returns the side of the element on which the window has more room. */
function sideWithRoom(element: Element | null) {
  if (!element) return 'bottom';
  const { top, bottom } = element.getBoundingClientRect();
  return (top + bottom) / 2 > window.innerHeight / 2 ? 'top' : 'bottom';
}

interface SourcePreviewProps extends Omit<ComponentProps<typeof PreviewCard>, 'width' | 'children'> {
  hit: WebHit;
  error: string | null;
  picture: string | null;
  onPictureError(): void;
}

function SourcePreview({ hit, error, picture, onPictureError, ...place }: SourcePreviewProps) {
  const { title, url, highlights } = hit;
  return (
    <PreviewCard width={picture ? 400 : 300} {...place}>
      <div className="flex gap-3">
        <div className="flex min-w-0 flex-1 flex-col gap-1.5">
          {error !== null ? (
            <p className="text-error-ink line-clamp-4">{error}</p>
          ) : title.trim() || highlights[0] ? (
            <>
              <p className="text-highlight truncate font-medium">{title}</p>
              {highlights[0] && <p className="text-muted line-clamp-4">{highlights[0]}</p>}
            </>
          ) : (
            <p className="text-muted">Nothing was pulled from this page.</p>
          )}
          <SiteLine url={url} icon={error === null ? Favicon : SourceChip} />
        </div>
        {picture && (
          <span className="relative w-26 shrink-0">
            <img
              src={picture}
              alt=""
              onError={onPictureError}
              className="rounded-medium absolute size-full object-cover"
            />
          </span>
        )}
      </div>
    </PreviewCard>
  );
}
