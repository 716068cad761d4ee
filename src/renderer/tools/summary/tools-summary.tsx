/*
 * Turns neighbouring groups of small calls into one line that folds. The groups are flattened into
 * rows that remember their group, and the rows are split into done and live. Done rows supply the
 * words of the header and fill the fold; live rows stand below it, or take their place among the
 * done ones while it is open. A wrapper shares hover and preview state among all these rows.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError, isToolRunning } from '@vorn/client-core/transcript/tool-calls';
import { memo, type ReactNode, useMemo, useState } from 'react';
import { shallow } from 'zustand/shallow';
import { HoverStateContext, useHoverGroupState } from '../../components/ui/hover-details/hover-group';
import { AnimatedChevron } from '../../components/ui/motion/animated-chevron';
import { AnimatedCollapse } from '../../components/ui/motion/animated-collapse';
import { announceCollapsibleToggle } from '../../components/ui/motion/collapsible-toggle';
import { ActivePreviewContext } from '../rows/active-preview';
import { McpCallRow, SearchToolsRow } from '../rows/connector-rows';
import { ActionMarkerRow } from '../rows/marker-row';
import { MinorRow } from '../rows/minor-row';
import { RowIconSlot } from '../rows/tool-line';
import type { ToolGroup } from '../tool-groups';
import { useToolScope } from '../tool-scope';
import { summaryFor } from './summary-text';
import { useBucketExpansion } from './use-bucket-expansion';
import { useLiveRowIds } from './use-live-row-ids';

/** Groups of these kinds share one line when they follow each other. */
export const MERGEABLE_RULE_IDS: ReadonlySet<string> = new Set(['minor', 'mcp', 'search-tools', 'action-marker']);

/**
 * Small calls in one line, which unfolds a row for each. What still runs stays in view below it. A second kind of call may
 * join at any time: it is then the same line, as open as it was.
 */
export const ToolsSummary = memo(
  function ToolsSummary({ groups }: { groups: readonly ToolGroup[] }) {
    const { toConnector } = useToolScope();
    const isAlone = groups.length === 1;
    // Rows are made anew only for a new array of groups, so a change to a call has to arrive as
    // new objects, not as an edit in place.
    const rows = useMemo(() => rowsOf(groups), [groups]);
    const isMinorAlone = isAlone && groups[0]?.ruleId === 'minor';
    const calls = useMemo(() => rows.map(({ tc }) => tc), [rows]);
    const heldIds = useLiveRowIds(calls);
    const isLive = (tc: ToolCallInfo) => (isMinorAlone ? heldIds.has(tc.toolUseId) : isToolRunning(tc));
    // In a lone minor group the held ids decide what is live, so a call can stay live after it has
    // ended. One that runs but isn't held is in neither list and isn't drawn.
    const isDone = (tc: ToolCallInfo) => !isToolRunning(tc) && !isLive(tc);

    const done = rows.filter(({ tc }) => isDone(tc));
    const live = rows.filter(({ tc }) => isLive(tc));
    const [isOpen, setIsOpen] = useBucketExpansion(
      calls,
      done.map(({ tc }) => tc),
    );
    // In an open fold, a row that ends stays where it is.
    const takesLive = isOpen && done.length > 0 && (isMinorAlone || !isAlone);
    // Take A done, B running, C done in mixed groups. Open, the fold shows A, B, C in that order,
    // and the list below is left out so that B isn't drawn twice. Closed, B stands alone below the
    // header.
    const folded = takesLive ? rows.filter(({ tc }) => isDone(tc) || isLive(tc)) : done;

    const header = groups
      .map((group) => {
        // Rows carry the group object itself, so identity is enough to find a group's own. A group
        // with nothing done gives an empty string, which is filtered out before the join and
        // leaves no stray comma.
        const own = done.filter((row) => row.group === group).map(({ tc }) => tc);
        return own.length > 0 ? summaryFor(group, own, toConnector, isAlone) : '';
      })
      .filter(Boolean)
      .join(', ');
    // This has to stay below the hooks, which must run in the same order at every render.
    if (folded.length === 0 && live.length === 0) return null;
    return (
      <PreviewGroup>
        {done.length > 0 && (
          <FoldHeader isOpen={isOpen} onToggle={() => setIsOpen(!isOpen)}>
            {header}
          </FoldHeader>
        )}
        <AnimatedCollapse open={isOpen && done.length > 0}>
          <div className="flex flex-col gap-0.5 pt-0.5 pl-5">{folded.map(drawRow)}</div>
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

/** A report that failed is tried again, and is no news. */
const isFailedReport = (tc: ToolCallInfo) => tc.name === 'report_back' && isToolError(tc);

/**
 * A failed report is dropped only while its group stands alone; beside other groups it keeps its
 * row. If it was the only call, no rows remain and the summary draws nothing.
 */
function rowsOf(groups: readonly ToolGroup[]): SummaryRow[] {
  const isAlone = groups.length === 1;
  return groups.flatMap((group) =>
    group.tcs.filter((tc) => !(isAlone && isFailedReport(tc))).map((tc) => ({ group, tc })),
  );
}

function drawRow({ group, tc }: SummaryRow) {
  // `minor` has no entry in the map and gets its row through this fallback, as does any unlisted
  // kind.
  const Row = ROWS.get(group.ruleId) ?? MinorRow;
  return <Row key={tc.toolUseId} tc={tc} />;
}

const ROWS = new Map([
  ['mcp', McpCallRow],
  ['search-tools', SearchToolsRow],
  ['action-marker', ActionMarkerRow],
]);

interface FoldHeaderProps {
  isOpen: boolean;
  onToggle(): void;
  children: ReactNode;
}

export const FoldHeader = ({ isOpen, onToggle, children }: FoldHeaderProps) => (
  <button
    type="button"
    aria-expanded={isOpen}
    onClick={({ currentTarget }) => {
      // This comes before the toggle, while the button is still laid out as it was.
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

/** After one preview has opened, those of the neighbouring rows open at once. */
function PreviewGroup({ children }: { children: ReactNode }) {
  const { hoverState, onMouseEnter, onMouseLeave } = useHoverGroupState();
  const [activeKey, activate] = useState<string | null>(null);
  // Keeps the context value the same object until the key changes, so that other renders of this
  // group don't redraw its readers.
  const preview = useMemo(() => ({ activeKey, activate }), [activeKey]);
  return (
    <HoverStateContext value={hoverState}>
      <ActivePreviewContext value={preview}>
        <div
          role="none"
          onMouseEnter={onMouseEnter}
          onMouseLeave={() => {
            // Leaving the whole group forgets the active row; moving between its rows doesn't.
            activate(null);
            onMouseLeave();
          }}
        >
          {children}
        </div>
      </ActivePreviewContext>
    </HoverStateContext>
  );
}
