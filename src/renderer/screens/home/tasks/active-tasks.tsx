import type { TodoItem } from '@vorn/gateway-api/briefing';
import { useDeferredValue, useState } from 'react';
import { moveToRow } from './row-focus';
import { BriefingThreadRow, type BriefingThreadRowProps } from './task-row';
import { useFlipReorder } from './use-flip-reorder';

interface ActiveTasksProps extends Pick<BriefingThreadRowProps, 'onToggleExpand' | 'onContextMenu' | 'onSave'> {
  items: readonly TodoItem[];
  expandedId: string | null;
}

/** How many rows are drawn at first: more than a window has room for. The others follow without blocking the page. */
const FIRST_ROWS = 40;

/** The tasks that are still to do. The Tab key reaches one row, and arrow keys lead to the others. */
export function ActiveTasks({ items, expandedId, ...actions }: ActiveTasksProps) {
  const [focusedId, setFocusedId] = useState<string | null>(null);
  const isWhole = useDeferredValue(true, false);
  const rows = isWhole ? items : items.slice(0, FIRST_ROWS);
  const ids = rows.map(({ id }) => id);
  const tabStop = ids.find((id) => id === focusedId) ?? ids[0];
  const list = useFlipReorder(ids);
  return (
    <ul
      ref={list}
      aria-label="Tasks"
      onKeyDown={moveToRow}
      onFocus={({ target }) => target.dataset.task && setFocusedId(target.dataset.task)}
    >
      {rows.map((item) => (
        <BriefingThreadRow
          key={item.id}
          item={item}
          expanded={item.id === expandedId}
          isTabStop={item.id === tabStop}
          {...actions}
        />
      ))}
    </ul>
  );
}
