import type { TodoItem } from '@vorn/gateway-api/dashboard';
import { useDeferredValue, useState } from 'react';
import { BriefingThreadRow, type BriefingThreadRowProps } from './briefing-thread-row';
import { moveToRow } from './row-focus';
import { useFlipReorder } from './use-flip-reorder';

interface ActiveTasksProps extends Pick<BriefingThreadRowProps, 'onToggleExpand' | 'onContextMenu' | 'onSave'> {
  items: readonly TodoItem[];
  expandedId: string | null;
}

/** More than a window has room for. They come at once, and hundreds of others without holding the page. */
const FIRST_ROWS = 40;

/** What there is to do. The Tab key reaches one row, and arrow keys the others. */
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
