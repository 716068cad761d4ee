/*
 * Lists a thread's queued messages with the actions each one allows at the moment. Rows come from
 * the session's store, while the id of the message being edited comes from the application's
 * store; `slot` tells the edit actions which composer draft is concerned.
 */
import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import { useStore } from '../store/app-store';
import { removeQueued, startEditingQueued } from '../store/composer/queued-edits';
import { useVornStore } from '../store/session/session-scope';
import { act } from './act';
import { Button } from './controls';

export function Queue({ threadId, slot }: { threadId: string; slot: string }) {
  const rows = useVornStore((state) => selectQueuedMessages(state, threadId));
  const editedId = useStore((state) => state.editingQueuedId(threadId));
  // An empty queue draws no list at all.
  if (rows.length === 0) return null;
  // Gives the id of a row only while it is still queued. For the first row the index is -1, which
  // finds nothing, so it gets no "Up"; neither does a row below one that has left the queued
  // state.
  const waitingId = (index: number) => (rows[index]?.state === 'queued' ? rows[index].id : undefined);
  return (
    <ol aria-label="Queue" className="max-h-60 overflow-y-auto">
      {rows.map((row, index) => {
        const { id, text, state, locked } = row;
        const previousId = waitingId(index - 1);
        return (
          <li key={id} className="flex gap-2">
            <span className="grow truncate">{text}</span>
            <span className="text-faint">{locked || id === editedId ? 'being edited' : state}</span>
            {state === 'queued' && <Button name="Steer" onClick={() => act().steerQueuedMessage(threadId, id)} />}
            {id !== editedId && <Button name="Edit" onClick={() => startEditingQueued(threadId, slot, row)} />}
            {previousId && <Button name="Up" onClick={() => act().reorderQueuedMessages(threadId, id, previousId)} />}
            <Button name="Remove" onClick={() => removeQueued(threadId, slot, id)} />
          </li>
        );
      })}
    </ol>
  );
}
