import { Check, Copy, OctagonX } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Tooltip } from '../hover-details/tooltip';
import { useCopy } from '../use-copy';
import { IconButton } from './icon-button';

const OUTCOMES = {
  ready: { icon: Copy, name: null },
  copied: { icon: Check, name: 'Copied' },
  refused: { icon: OctagonX, name: 'Copy failed' },
};

interface CopyIconButtonProps extends Pick<ComponentProps<typeof IconButton>, 'size' | 'className'> {
  text: string;
  /** For places where it isn't obvious what is copied. */
  label?: string;
  placement?: ComponentProps<typeof Tooltip>['placement'];
}

export function CopyIconButton({ text, label = 'Copy', placement, ...rest }: CopyIconButtonProps) {
  const { copy, outcome } = useCopy();
  const { icon, name } = OUTCOMES[outcome];
  return (
    <Tooltip message={name ?? label} placement={placement}>
      <IconButton {...rest} icon={icon} aria-label={name ?? label} onClick={() => copy(text)} />
    </Tooltip>
  );
}
