import type { TodoItem, TodoPatch } from '@vorn/gateway-api/briefing';
import { useState } from 'react';
import { ActiveTasks } from './active-tasks';
import { AddTask } from './add-task';
import { TodoStrip } from './past-tasks';

export const title = 'Tasks';

const todo = (text: string, more: Partial<TodoItem> = {}): TodoItem => ({
  ...{ id: text, text, source: 'suggested', bucket: 'active', pinned: false },
  ...{ detail: undefined, origin: undefined, who: undefined, threadId: undefined, ...more },
});

const TODOS = [
  todo('Order new scanners for pier 3, and find out who signed for the last ones, because nobody remembers', {
    detail: 'Tomasz says they only fail in the rain. Ask for the ones with a lid this time.',
    pinned: true,
  }),
  todo('Write to the nine guests who were booked twice on the **Sunday ferry**', { origin: 'gmail', pinned: true }),
  todo('Agree on a freeze week', { origin: 'slack', who: 'Ingrid Solheim' }),
  todo('Call the harbour office', { origin: 'vorn' }),
  todo('Renew the certificate of the booking site', { bucket: 'completed' }),
  todo('Answer [SKY-198](https://linear.app/skerry/issue/SKY-198)', { bucket: 'completed' }),
  todo('Learn to read tide tables by heart', { bucket: 'recently_deleted' }),
];

export default function TaskSamples() {
  const [todos, setTodos] = useState(TODOS);
  const [expandedId, setExpandedId] = useState<string | null>(TODOS[0]?.id ?? null);
  const save = async (id: string, patch: TodoPatch) => {
    setTodos((known) => known.map((one) => (one.id === id ? { ...one, ...patch } : one)));
    return true;
  };
  const inBucket = (bucket: TodoItem['bucket']) => todos.filter((one) => one.bucket === bucket);
  const restore = (id: string) => void save(id, { bucket: 'active' });
  return (
    <div className="w-full">
      <ActiveTasks
        items={inBucket('active').sort((a, b) => Number(b.pinned) - Number(a.pinned))}
        expandedId={expandedId}
        onToggleExpand={(id) => setExpandedId(id === expandedId ? null : id)}
        onContextMenu={(event) => event.preventDefault()}
        onSave={save}
      />
      <AddTask />
      <TodoStrip variant="completed" items={inBucket('completed')} onRestore={restore} />
      <TodoStrip variant="deleted" items={inBucket('recently_deleted')} onRestore={restore} />
    </div>
  );
}
