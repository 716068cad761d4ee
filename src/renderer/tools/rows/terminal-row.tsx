import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isPromotedBashCall, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { synthesizeInnerToolCall } from '@vorn/client-core/transcript/job-backed-calls';
import { CircleMinus, OctagonX, Terminal } from 'lucide-react';
import { useMemo } from 'react';
import { inOneLine } from '../../components/ui/revealed-text';
import { describe, isFailure } from '../describe-tool';
import { bashCommand } from '../important-tools';
import { useToolScope } from '../tool-scope';
import { useJobForToolCall } from '../use-job-backed-call';
import { OpenInPanelRow } from './open-in-panel-row';

const TITLE_SHOWN = 48;

/** A command as a line, whose output opens beside the thread. */
export function TerminalRow({ tc }: { tc: ToolCallInfo }) {
  const { threadId, openInPanel } = useToolScope();
  const job = useJobForToolCall(tc);
  const shown = useMemo(() => (isPromotedBashCall(tc) ? synthesizeInnerToolCall(tc, job, '') : tc), [tc, job]);
  const command = bashCommand(tc);
  const [firstLine = ''] = command.split('\n', 1);
  const [label, icon] =
    shown.outcome === 'cancelled'
      ? ['Command cancelled', CircleMinus]
      : isFailure(shown)
        ? ['Command failed', OctagonX]
        : [describe(shown.name).category(isToolRunning(shown)), Terminal];
  return (
    <OpenInPanelRow
      tc={shown}
      icon={icon}
      label={label}
      pill={command}
      ariaLabel={command ? `Show output of ${command}` : undefined}
      onOpen={() =>
        openInPanel(
          job ? { kind: 'job', jobId: job.id } : { kind: 'toolTerminal', threadId, toolUseId: tc.toolUseId },
          inOneLine(firstLine, TITLE_SHOWN) || 'Terminal',
        )
      }
    />
  );
}
