import type { LucideIcon } from 'lucide-react';
import type { ComponentProps, MouseEvent } from 'react';
import { IconButton } from '../components/ui/controls/icon-button';
import { Tooltip } from '../components/ui/hover-details/tooltip';

const TONES = { plain: '', warning: 'text-warning-ink!', error: 'text-error-ink!' };

interface HeaderButtonProps extends Pick<ComponentProps<typeof IconButton>, 'variant' | 'iconClassName'> {
  icon: LucideIcon;
  label: string;
  tone?: keyof typeof TONES;
  disabled?: boolean;
  /** Hides the button in a narrow panel, to leave room for the path. */
  givesWay?: boolean;
  onClick(event: MouseEvent): void;
}

/** A button beside the path of a file or folder. */
export const HeaderButton = ({ label, tone = 'plain', givesWay = false, ...button }: HeaderButtonProps) => (
  <Tooltip message={label} placement="below">
    <IconButton aria-label={label} className={`${TONES[tone]} ${givesWay ? '@max-[320px]:hidden' : ''}`} {...button} />
  </Tooltip>
);
