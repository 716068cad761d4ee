import type { TodoItem, TodoPatch } from '@vorn/gateway-api/briefing';
import { Pin, PinOff, Trash2 } from 'lucide-react';
import { type MouseEvent, useCallback, useMemo, useState } from 'react';
import { ContextMenu, useContextMenu } from '../../../components/ui/menus/context-menu';
import { vornStore } from '../../../store/session/running-session';
import { ActiveTasks } from './active-tasks';
import { AddTask } from './add-task';
import { FoldingList } from './folding-list';
import { TodoStrip } from './past-tasks';
import { passFocusOn } from './row-focus';

const saveTodo = (id: string, patch: TodoPatch) => vornStore().getState().patchTodo(id, patch);
const restoreTodo = (id: string) => void saveTodo(id, { bucket: 'active' });

/** The tasks that are still to do, those that are done, and deleted ones. */
export function TasksColumn({ todos }: { todos: readonly TodoItem[] }) {
  const [isOpen, setIsOpen] = useState(true);
  const [expandedId, setExpandedId] = useState<string | null>(null);
  const { contextMenu, showContextMenu, hideContextMenu } = useContextMenu();
  const { active, completed, deleted } = useMemo(() => inLists(todos), [todos]);
  const ids = active.map(({ id }) => id);

  if (expandedId !== null && !ids.includes(expandedId)) setExpandedId(null);

  const toggle = useCallback((id: string) => setExpandedId((expanded) => (expanded === id ? null : id)), []);
  const openMenu = useCallback(
    (event: MouseEvent, { id, pinned }: TodoItem) => {
      const { currentTarget: row } = event;
      showContextMenu(event, [
        {
          label: pinned ? 'Unpin' : 'Pin',
          icon: pinned ? <PinOff size={15} /> : <Pin size={15} />,
          onClick: () => void saveTodo(id, { pinned: !pinned }),
        },
        {
          label: 'Delete',
          icon: <Trash2 size={15} />,
          danger: true,
          onClick() {
            passFocusOn(row);
            void saveTodo(id, { bucket: 'recently_deleted' });
          },
        },
      ]);
    },
    [showContextMenu],
  );
  return (
    <>
      <div className="pt-1">
        <FoldingList label="Tasks" count={active.length} isOpen={isOpen} onToggle={() => setIsOpen(!isOpen)}>
          <ActiveTasks
            items={active}
            expandedId={expandedId}
            onToggleExpand={toggle}
            onContextMenu={openMenu}
            onSave={saveTodo}
          />
          <AddTask />
        </FoldingList>
        <TodoStrip variant="completed" items={completed} onRestore={restoreTodo} />
        <TodoStrip variant="deleted" items={deleted} onRestore={restoreTodo} />
      </div>
      {contextMenu && <ContextMenu {...contextMenu} onClose={hideContextMenu} />}
    </>
  );
}

function inLists(todos: readonly TodoItem[]) {
  const inBucket = (bucket: TodoItem['bucket']) => todos.filter((todo) => todo.bucket === bucket);
  return {
    active: inBucket('active').sort((a, b) => Number(b.pinned) - Number(a.pinned)),
    completed: inBucket('completed'),
    deleted: inBucket('recently_deleted'),
  };
}
