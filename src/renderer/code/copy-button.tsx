import { CircleCheck, Copy, OctagonX } from 'lucide-react';
import { useCopy } from '../components/ui/use-copy';

const LOOKS = {
  ready: { Icon: Copy, text: 'Copy', name: 'Copy', tone: 'text-muted hover:text-primary' },
  copied: { Icon: CircleCheck, text: 'Copy', name: 'Copied', tone: 'text-muted hover:text-primary' },
  refused: { Icon: OctagonX, text: 'Copy failed', name: 'Copy failed', tone: 'text-error-ink' },
};

interface CopyButtonProps {
  text: string;
  /** Without a surface of its own. */
  plain?: boolean;
}

export function CopyButton({ text, plain = false }: CopyButtonProps) {
  const { copy, outcome } = useCopy();
  const { Icon, text: label, name, tone } = LOOKS[outcome];
  return (
    <button
      type="button"
      aria-label={name}
      onClick={() => copy(text)}
      className={`text-small duration-hover flex items-center gap-1 transition-colors select-none ${tone} ${plain ? '' : 'bg-popover-bg rounded-full py-0.5 pr-1 pl-1.5'}`}
    >
      <Icon size={12} />
      {label}
    </button>
  );
}
