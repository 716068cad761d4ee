import { CircleCheck, Copy, OctagonX } from 'lucide-react';
import { useEffect, useState } from 'react';

const OUTCOME_MS = 2000;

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
  const [outcome, setOutcome] = useState<{ look: keyof typeof LOOKS } | null>(null);

  useEffect(() => {
    if (!outcome) return;
    const timer = setTimeout(() => setOutcome(null), OUTCOME_MS);
    return () => clearTimeout(timer);
  }, [outcome]);

  const copy = () =>
    navigator.clipboard.writeText(text).then(
      () => setOutcome({ look: 'copied' }),
      () => setOutcome({ look: 'refused' }),
    );
  const { Icon, text: label, name, tone } = LOOKS[outcome?.look ?? 'ready'];
  return (
    <button
      type="button"
      aria-label={name}
      onClick={copy}
      className={`text-small duration-hover flex items-center gap-1 transition-colors select-none ${tone} ${plain ? '' : 'bg-popover-bg rounded-full px-1.5 py-0.5'}`}
    >
      <Icon size={12} />
      {label}
    </button>
  );
}
