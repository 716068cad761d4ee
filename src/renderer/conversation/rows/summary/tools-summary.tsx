import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { memo, type ReactNode, useMemo, useState } from 'react';
import { shallow } from 'zustand/shallow';
import { AnimatedChevron } from '../../../components/ui/motion/animated-chevron';
import { AnimatedCollapse } from '../../../components/ui/motion/animated-collapse';
import { announceCollapsibleToggle } from '../../../components/ui/motion/collapsible-toggle';
import { hasMcpReportedError } from '../../../connectors/reported-error';
import { ActionMarkerRow } from '../../../tools/rows/action-marker-row';
import { McpCallRow, SearchToolsRow } from '../../../tools/rows/connector-rows';
import { MinorRow } from '../../../tools/rows/minor-row';
import { PreviewGroup } from '../../../tools/rows/preview-group';
import { RowIconSlot } from '../../../tools/rows/tool-line';
import { useToolScope } from '../../../tools/tool-scope';
import { useBackgroundCommands } from '../../../tools/use-job-backed-call';
import type { ToolGroup } from '../tool-groups';
import { createFoldParts } from './fold-parts';
import { summaryFor } from './summary-text';
import { useBucketExpansion } from './use-bucket-expansion';
import { useDrawnCount } from './use-drawn-count';
import { useLiveRowIds } from './use-live-row-ids';

/**
 * Shows small calls in one line, which unfolds to a row for each. Calls that still run have their rows below the line.
 * Calls of another kind may join at any time: the line then stays mounted, and open or closed as it was.
 */
export const ToolsSummary = memo(
  function ToolsSummary({ groups }: { groups: readonly ToolGroup[] }) {
    const { toConnector } = useToolScope();
    const isAlone = groups.length === 1;
    const rows = useMemo(() => rowsOf(groups), [groups]);
    const calls = useMemo(() => rows.map(({ tc }) => tc), [rows]);
    const heldIds = useLiveRowIds(calls);
    const isHeld = isAlone && groups[0]?.ruleId === 'minor';
    const isLive = ({ tc }: SummaryRow) => (isHeld ? heldIds.has(tc.toolUseId) : isToolRunning(tc));

    const live = rows.filter(isLive);
    const done = rows.filter((row) => !isToolRunning(row.tc) && !isLive(row));
    const withJob = useBackgroundCommands(calls);
    const told = done.map(({ group, tc }) => ({ group, tc: withJob(tc) }));
    const [isOpen, setIsOpen] = useBucketExpansion(
      calls.map(withJob),
      told.map(({ tc }) => tc),
    );
    // Calls that still run stand below the fold, unless it is open and has other calls than those of services, or markers.
    const takesLive = isOpen && done.length > 0 && (isHeld || !isAlone);
    if (live.length === 0 && done.length === 0) return null;
    return (
      <PreviewGroup>
        {done.length > 0 && (
          <FoldHeader isOpen={isOpen} onToggle={() => setIsOpen(!isOpen)}>
            {headerOf(told, toConnector, isAlone)}
          </FoldHeader>
        )}
        <AnimatedCollapse open={isOpen && done.length > 0}>
          <FoldedRows rows={takesLive ? rows.filter((row) => !isToolRunning(row.tc) || isLive(row)) : done} />
        </AnimatedCollapse>
        {!takesLive && live.length > 0 && (
          <div className={`flex flex-col gap-0.5 ${done.length > 0 ? 'pt-0.5' : ''}`}>{live.map(drawRow)}</div>
        )}
      </PreviewGroup>
    );
  },
  (before, after) => shallow(before.groups, after.groups),
);

interface SummaryRow {
  group: ToolGroup;
  tc: ToolCallInfo;
}

/** A report that failed is tried again, so it isn't shown. */
const isFailedReport = (tc: ToolCallInfo) => tc.name === 'report_back' && isToolError(tc);

function rowsOf(groups: readonly ToolGroup[]): SummaryRow[] {
  const isAlone = groups.length === 1;
  return groups.flatMap((group) =>
    group.tcs.filter((tc) => !(isAlone && isFailedReport(tc))).map((tc) => ({ group, tc })),
  );
}

function headerOf(done: readonly SummaryRow[], toConnector: (slug: string) => string, isAlone: boolean) {
  const parts = [...Map.groupBy(done, ({ group }) => group)].map(([group, own]) => {
    const calls = own.map(({ tc }) => tc);
    return summaryFor(group, calls, toConnector, isAlone);
  });
  return parts.filter(Boolean).join(', ');
}

function FoldedRows({ rows }: { rows: readonly SummaryRow[] }) {
  const [cut] = useState(createFoldParts<SummaryRow>);
  const parts = useMemo(() => cut(rows), [cut, rows]);
  const drawn = useDrawnCount(parts.length);
  return (
    <div className="-mb-px pt-px">
      {parts.map(({ name, rows }, index) => (
        <FoldedPart key={name} rows={rows} isDrawn={index < drawn} />
      ))}
    </div>
  );
}

interface FoldedPartProps {
  rows: readonly SummaryRow[];
  isDrawn: boolean;
}

/** Each row takes one line, so the part has its full height before its rows are drawn. */
const FoldedPart = memo(
  function FoldedPart({ rows, isDrawn }: FoldedPartProps) {
    return (
      <div
        style={{ height: `calc(${rows.length} * (var(--spacing-tool-row) + 2px))` }}
        className="flex flex-col gap-0.5 py-px pl-5 [content-visibility:auto]"
      >
        {isDrawn && rows.map(drawRow)}
      </div>
    );
  },
  (before, after) =>
    before.isDrawn === after.isDrawn &&
    before.rows.length === after.rows.length &&
    before.rows.every(({ tc }, index) => tc === after.rows[index]?.tc),
);

function drawRow({ group, tc }: SummaryRow) {
  const Row = ROWS.get(group.ruleId) ?? MinorToolRow;
  return <Row key={tc.toolUseId} tc={tc} />;
}

/** A service can report an error in the result of a call that succeeds. */
const ServiceRow = ({ tc }: { tc: ToolCallInfo }) => (
  <McpCallRow tc={hasMcpReportedError(tc) ? { ...tc, isError: true } : tc} />
);

// Of hundreds of rows, few change at a time, so the others are not rendered again.
const MinorToolRow = memo(MinorRow);
const ROWS = new Map([
  ['mcp', memo(ServiceRow)],
  ['search-tools', memo(SearchToolsRow)],
  ['action-marker', memo(ActionMarkerRow)],
]);

interface FoldHeaderProps {
  isOpen: boolean;
  onToggle(): void;
  children: ReactNode;
}

const FoldHeader = ({ isOpen, onToggle, children }: FoldHeaderProps) => (
  <button
    type="button"
    aria-expanded={isOpen}
    onClick={({ currentTarget }) => {
      announceCollapsibleToggle(currentTarget);
      onToggle();
    }}
    className="text-normal text-foreground rounded-small flex max-w-full gap-1.5 py-0.5 text-left opacity-60 hover:opacity-80"
  >
    <RowIconSlot className="h-[18px] text-current!">
      <AnimatedChevron open={isOpen} />
    </RowIconSlot>
    <span className="min-w-0 wrap-anywhere">{children}</span>
  </button>
);
