import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { memo, useLayoutEffect, useRef, useState } from 'react';
import { useInTurn } from '../../components/ui/draw-in-turn';
import { createKeptNames } from '../../components/ui/kept-names';
import { StaggerIn } from '../../components/ui/motion/stagger-in';
import { GROUP_CARDS } from '../../connectors/group-cards';
import { ToolCallCollapsible } from '../../tools/cards/important-tool-card';
import { MemoryToolsBlock } from '../../tools/memory/memory-tools-block';
import { useToolScope } from '../../tools/tool-scope';
import { ToolsSummary } from './summary/tools-summary';
import { WebFetchSummary, WebSearchSummary } from './summary/web-summaries';
import { groupToolCalls, MERGEABLE_RULE_IDS, reconcileGroups, type ToolGroup } from './tool-groups';

interface ToolRowProps {
  toolCalls: readonly ToolCallInfo[];
  /** Cards begin closed: the row belongs to an earlier turn. */
  collapsed: boolean;
  /** The row was there when the transcript was opened, so nothing is animated. */
  skipEntrance: boolean;
}

/** The tool calls of one message. */
export function ToolRow({ toolCalls, collapsed, skipEntrance }: ToolRowProps) {
  const groups = useToolGroups(toolCalls);
  const [nameChunks] = useState(createKeptNames<string>);
  const chunks = chunksOf(groups);
  // A call becomes a line if no card can show its answer. The card of the other calls must stay mounted.
  const membersOf = (group: ToolGroup) => group.tcs.map((tc) => `${isLine(group) ? 'line' : 'card'} ${tc.toolUseId}`);
  const names = nameChunks(chunks.map((chunk) => chunk.groups.flatMap(membersOf)));

  // Cards that come together are animated one after the other, beginning with the first new one.
  const drawnCount = useRef(0);
  const base = Math.min(drawnCount.current, groups.length);
  useLayoutEffect(() => {
    drawnCount.current = groups.length;
  }, [groups]);
  const rows = chunks.map(({ groups: [first, ...others], index }, place) => {
    if (!first) return null;
    const key = names[place];
    if (isLine(first)) return <ToolsSummary key={key} groups={[first, ...others]} />;
    return (
      <ToolGroupView
        key={key}
        group={first}
        collapsed={collapsed}
        skipEntrance={skipEntrance}
        index={Math.max(0, index - base)}
      />
    );
  });
  // Lines are 2 px apart, cards 12 px, also from a text above them.
  return <div className="flex flex-col gap-0.5 not-first:has-[>[data-card]:first-child]:pt-1">{rows}</div>;
}

/** Returns the same list until a call changes. */
function useToolGroups(toolCalls: readonly ToolCallInfo[]): readonly ToolGroup[] {
  const { compactTerminal } = useToolScope();
  const latest = useRef<{ toolCalls: readonly ToolCallInfo[]; compactTerminal: boolean; groups: readonly ToolGroup[] }>(
    null,
  );
  if (latest.current?.toolCalls !== toolCalls || latest.current.compactTerminal !== compactTerminal) {
    const groups = groupToolCalls(toolCalls, { compactTerminal });
    latest.current = { toolCalls, compactTerminal, groups: reconcileGroups(latest.current?.groups ?? [], groups) };
  }
  return latest.current.groups;
}

const isLine = ({ ruleId }: ToolGroup) => MERGEABLE_RULE_IDS.has(ruleId);

interface Chunk {
  groups: ToolGroup[];
  /** The first group's place in the message. */
  index: number;
}

/** Joins successive groups that share one line. */
function chunksOf(groups: readonly ToolGroup[]): Chunk[] {
  const chunks: Chunk[] = [];
  for (const [index, group] of groups.entries()) {
    const last = chunks.at(-1);
    const isMerged = last?.groups[0] && [last.groups[0], group].every(isLine);
    if (isMerged) last.groups.push(group);
    else chunks.push({ groups: [group], index });
  }
  return chunks;
}

interface ToolGroupViewProps extends Omit<ToolRowProps, 'toolCalls'> {
  group: ToolGroup;
  /** The group's place among the cards that come together. */
  index: number;
}

const ToolGroupView = memo(function ToolGroupView({ group, collapsed, skipEntrance, index }: ToolGroupViewProps) {
  const [first] = group.tcs;
  const isCollapsed = useInTurn(collapsed);
  switch (group.ruleId) {
    case 'web-fetch':
      return <WebFetchSummary tools={group.tcs} />;
    case 'search':
      return <WebSearchSummary tools={group.tcs} />;
    case 'memory':
      return <MemoryToolsBlock tools={group.tcs} />;
    default:
      return (
        first && (
          <div data-card="" className="not-first:mt-2.5 not-last:mb-2.5 [[data-card]+&]:mt-0">
            <StaggerIn index={index} skip={collapsed || skipEntrance}>
              {GROUP_CARDS.get(group.ruleId)?.(group.tcs, isCollapsed) ?? (
                <ToolCallCollapsible tc={first} collapsed={isCollapsed} />
              )}
            </StaggerIn>
          </div>
        )
      );
  }
});
