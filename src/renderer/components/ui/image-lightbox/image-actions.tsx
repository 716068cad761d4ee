import { CircleCheck, Copy, Download, type LucideIcon, OctagonX } from 'lucide-react';
import { type SyntheticEvent, useEffect, useRef, useState } from 'react';
import { IconButton } from '../controls/icon-button';
import { Tooltip } from '../hover-details/tooltip';
import { copyImageToClipboard, downloadImage } from './image-files';

const OUTCOME_MS = 2000;

interface ImageActionButtonsProps {
  src: string;
  filenameHint?: string;
  className?: string;
}

export function ImageActionButtons({ src, filenameHint, className = '' }: ImageActionButtonsProps) {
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
  const [state, setState] = useState<'idle' | 'done' | 'failed'>('idle');
  const reset = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(reset.current), []);
  const show = (outcome: 'done' | 'failed') => {
    setState(outcome);
    clearTimeout(reset.current);
    reset.current = setTimeout(() => setState('idle'), OUTCOME_MS);
  };
  return (
    <Tooltip message={label} placement="below">
      <IconButton
        variant="emphasis"
        aria-label={label}
        icon={{ idle: icon, done: CircleCheck, failed: OctagonX }[state]}
        iconClassName={state === 'failed' ? 'text-error-ink' : ''}
        onClick={() =>
          onAct().then(
            () => show('done'),
            (error) => {
              console.error(`[image] ${label} failed:`, error);
              show('failed');
            },
          )
        }
      />
    </Tooltip>
  );
}
