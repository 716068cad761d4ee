import { MonoPill } from '../../components/ui/controls/mono-pill';

interface PathPillProps {
  text: string;
  maxWidth?: number;
  /** Missing while there is nothing to open. */
  onOpen?: () => void;
}

/** A path, or another detail of a call. */
export function PathPill({ text, maxWidth, onOpen }: PathPillProps) {
  if (!onOpen) return <MonoPill maxWidth={maxWidth}>{text}</MonoPill>;
  return (
    <button type="button" aria-label={`Open ${text}`} onClick={onOpen} className="rounded-small flex min-w-0">
      <MonoPill maxWidth={maxWidth} className="hover:text-highlight hover:underline">
        {text}
      </MonoPill>
    </button>
  );
}
