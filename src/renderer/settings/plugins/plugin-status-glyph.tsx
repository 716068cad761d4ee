import { LoaderCircle } from 'lucide-react';
import { Dot, STATUS_DOT_CLASS } from '../../components/ui/dot';
import type { ConnectionTone } from './plugin-status';

const LABELS = { checking: 'Checking', bad: 'Action needed', ok: 'Connected' };

export function StatusGlyph({ tone }: { tone: ConnectionTone }) {
  if (tone === 'none') return null;
  return (
    <span role="img" aria-label={LABELS[tone]} className="flex size-3.5 shrink-0 items-center justify-center">
      {tone === 'checking' ? (
        <LoaderCircle size={14} className="text-faint animate-spin" />
      ) : (
        <Dot className={tone === 'ok' ? STATUS_DOT_CLASS.success : 'bg-error'} />
      )}
    </span>
  );
}
