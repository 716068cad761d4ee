import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { isMemoryVfsPath, memoryVfsRelpath } from '@vorn/gateway-api/memory-notes';
import { BookOpenText } from 'lucide-react';
import { useFileLink } from '../../store/file-link';
import { describeCall } from '../describe-tool';
import { firstText } from '../first-text';
import { PathPill } from '../rows/path-pill';
import { CallVerb, ToolLine } from '../rows/tool-line';

/**
 * What the agent looked up in its notes, or wrote there. Finished calls share the first one's icon, from which a dotted
 * line runs down beside them.
 */
export function MemoryToolsBlock({ tools }: { tools: readonly ToolCallInfo[] }) {
  const chain = tools.filter((tc) => !isToolRunning(tc));
  const live = tools.filter(isToolRunning);
  return (
    <div className="relative my-1.5 flex flex-col gap-0.5">
      <DottedLine rowCount={chain.length} />
      {/* One list, so that a row stays the same when its call ends. */}
      {[...chain, ...live].map((tc, index) => (
        <MemoryRow key={tc.toolUseId} tc={tc} leadingIcon={index === 0 || index >= chain.length} />
      ))}
    </div>
  );
}

const ROW_HEIGHT = 22;
const ROW_GAP = 2;
const ICON_SIZE = 14;
const ICON_TO_DASH_GAP = 3;

const WIDTH = 16;
const AXIS_X = WIDTH / 2;
const STROKE_WIDTH = 2;
const DASH_LEN = 4;
const TARGET_GAP = 4;
const CAP_INSET = STROKE_WIDTH / 2;

/** The line from the first row's icon to the end of the last row. All rows are one line high. */
function DottedLine({ rowCount }: { rowCount: number }) {
  if (rowCount < 2) return null;
  const height = rowCount * (ROW_HEIGHT + ROW_GAP) - ROW_GAP;
  const start = (ROW_HEIGHT + ICON_SIZE) / 2 + ICON_TO_DASH_GAP;
  const end = height - CAP_INSET;
  const dashes = Math.max(1, Math.round((end - start + TARGET_GAP) / (DASH_LEN + TARGET_GAP)));
  const gap = dashes > 1 ? (end - start - dashes * DASH_LEN) / (dashes - 1) : 0;
  return (
    <svg width={WIDTH} height={height} aria-hidden="true" className="text-muted absolute top-0 left-0">
      <path
        d={`M${AXIS_X} ${start}V${end}`}
        stroke="currentColor"
        strokeWidth={STROKE_WIDTH}
        strokeLinecap="round"
        strokeDasharray={`${DASH_LEN} ${gap}`}
      />
    </svg>
  );
}

function MemoryRow({ tc, leadingIcon }: { tc: ToolCallInfo; leadingIcon: boolean }) {
  const openers = useFileLink();
  const descriptor = describeCall(tc);
  const { path, pattern } = tc.args;
  if (descriptor.tier !== 'memory' || !isMemoryVfsPath(path)) return null;
  const note = memoryVfsRelpath(path);
  const isList = descriptor.memoryOp === 'list';
  const subtitle = isList ? (firstText(pattern, note) ?? 'all notes') : note;
  const canOpen = openers && note && (descriptor.memoryOp === 'save' || descriptor.memoryOp === 'recall');
  return (
    <ToolLine icon={leadingIcon && <BookOpenText size={ICON_SIZE} />}>
      <CallVerb tc={tc} category={descriptor.category} />
      {subtitle && <PathPill text={subtitle} onOpen={canOpen ? () => openers.openMemoryNote(note) : undefined} />}
    </ToolLine>
  );
}
