import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import type { JobOutputDescriptor } from '@vorn/gateway-api/jobs';
import { formatOutputBytes, rawBody, syncOutputDescriptor } from '@vorn/gateway-api/output-text';
import { firstText } from '../first-text';

/** A shell command as its terminal shows it. All but the command is null until it has ended. */
interface BashContent {
  command: string;
  body: string | null;
  /** How much of the output was kept. */
  record: JobOutputDescriptor | null;
  /** Tells how much of the output is missing. */
  marker: string | null;
  exitCode: number | null;
}

export function completenessMarker(record: JobOutputDescriptor): string | null {
  const { completeness, stdoutTotalBytes, stderrTotalBytes } = record;
  switch (completeness) {
    case 'complete':
      return null;
    case 'tail': {
      const total = (stdoutTotalBytes ?? 0) + (stderrTotalBytes ?? 0);
      return `… earlier output discarded${total > 0 ? ` (${formatOutputBytes(total)} total)` : ''}`;
    }
    case 'best_effort':
      return '… output may be incomplete';
    case 'best_effort_capped':
      return '… output incomplete — capture limit reached';
  }
}

export function bashContent(call: ToolCallInfo): BashContent {
  const command = firstText(call.args.command) ?? '';
  if (call.status !== 'completed') return { command, body: null, record: null, marker: null, exitCode: null };
  const metadata = call.resultMetadata?.type === 'bash' ? call.resultMetadata : null;
  const record = call.outputRecord ?? (metadata && syncOutputDescriptor(metadata));
  return {
    command,
    body: rawBody(metadata) ?? call.result ?? call.outputChunks?.join('') ?? null,
    record,
    marker: record && completenessMarker(record),
    exitCode: metadata?.exitCode ?? null,
  };
}
