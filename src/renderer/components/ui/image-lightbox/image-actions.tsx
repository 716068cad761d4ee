import { CircleCheck, Copy, Download, type LucideIcon, OctagonX } from 'lucide-react';
import type { SyntheticEvent } from 'react';
import { IconButton } from '../controls/icon-button';
import { Tooltip } from '../hover-details/tooltip';
import { useOutcome } from '../use-copy';
import { copyImageToClipboard, downloadImage } from './image-files';

interface ImageActionButtonsProps {
  src: string;
  filenameHint?: string;
  className?: string;
}

/** Buttons for an image of this application. The page can't read those of other sites. */
export function ImageActionButtons({ src, filenameHint, className = '' }: ImageActionButtonsProps) {
  if (!src.startsWith('blob:')) return null;
  const keep = (event: SyntheticEvent) => event.stopPropagation();
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps presses to itself
    // biome-ignore lint/a11y/useKeyWithClickEvents: it only keeps presses to itself
    <div className={`flex gap-2 ${className}`} onPointerDown={keep} onClick={keep} onDoubleClick={keep}>
      <ImageActionButton label="Copy image" icon={Copy} onAct={() => copyImageToClipboard(src)} />
      <ImageActionButton label="Download image" icon={Download} onAct={() => downloadImage(src, filenameHint)} />
    </div>
  );
}

interface ImageActionButtonProps {
  label: string;
  icon: LucideIcon;
  onAct(): Promise<void>;
}

/** A button that shows for a moment whether its action has succeeded. */
function ImageActionButton({ label, icon, onAct }: ImageActionButtonProps) {
  const [outcome, setOutcome] = useOutcome<'done' | 'failed'>();
  return (
    <Tooltip message={label} placement="below">
      <IconButton
        variant="emphasis"
        aria-label={label}
        icon={outcome === null ? icon : { done: CircleCheck, failed: OctagonX }[outcome]}
        iconClassName={outcome === 'failed' ? 'text-error-ink' : ''}
        onClick={() =>
          onAct().then(
            () => setOutcome('done'),
            (error) => {
              console.error(`[image] ${label} failed:`, error);
              setOutcome('failed');
            },
          )
        }
      />
    </Tooltip>
  );
}
