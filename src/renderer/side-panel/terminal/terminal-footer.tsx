import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import type { ReactNode } from 'react';
import { Spinner } from '../../components/ui/controls/spinner';
import { useCallProvenance } from '../../tools/provenance/provenance';
import { ProvenanceGlyphs } from '../../tools/provenance/provenance-popover';
import { bashContent } from '../../tools/terminal/bash-content';

interface TerminalFooterProps {
  tc: ToolCallInfo;
  /** Stops the command while it runs. */
  cancel?: ReactNode;
}

/** Says whether a command still runs, how it ended and where it ran. Needs a `ToolScope` around it. */
export function TerminalFooter({ tc, cancel }: TerminalFooterProps) {
  const { single } = useCallProvenance(tc);
  const { marker, exitCode } = bashContent(tc);
  const isRunning = tc.status !== 'completed';
  if (!isRunning && !single && !marker && !exitCode) return null;
  return (
    <div className="border-line-faint text-small text-faint flex min-h-10.5 shrink-0 items-center gap-2 border-t px-3">
      {isRunning && (
        <>
          {cancel}
          <Spinner size={12} /> Running...
        </>
      )}
      {!!exitCode && <span className="text-highlight shrink-0 tabular-nums">Exit code: {exitCode}</span>}
      {marker && <span className="truncate">{marker}</span>}
      {single && (
        <span className="text-dim ml-auto flex w-5 shrink-0 justify-center">
          <ProvenanceGlyphs single={single} />
        </span>
      )}
    </div>
  );
}
