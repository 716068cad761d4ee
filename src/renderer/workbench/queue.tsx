import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import { useEffect, useState } from 'react';
import { isReleasedEdit, markReleasedEdit } from '../store/composer/released-edits';
import { useVornStore } from '../store/session/session-scope';
import { act } from './act';
import { Button, TextEditor } from './controls';

export function Queue({ threadId }: { threadId: string }) {
  const rows = useVornStore((state) => selectQueuedMessages(state, threadId));
  if (rows.length === 0) return null;
  const waitingId = (index: number) => (rows[index]?.state === 'queued' ? rows[index].id : undefined);
  return (
    <ol aria-label="Queue" className="max-h-60 overflow-y-auto">
      {rows.map((row, index) => (
        <QueuedMessage key={row.id} threadId={threadId} row={row} previousId={waitingId(index - 1)} />
      ))}
    </ol>
  );
}

function QueuedMessage({
  threadId,
  row,
  previousId,
}: {
  threadId: string;
  row: QueuedMessageInfo;
  previousId: string | undefined;
}) {
  const { id, text, state, locked, attachments, images } = row;
  const isPlain = attachments.length + images.length === 0;
  // Who locked a message before it came into view has left it behind, in a window that is gone.
  const [isEditing, setEditing] = useState(isPlain && locked && !isReleasedEdit(threadId, id));
  if (isEditing) {
    return (
      <li>
        <QueuedMessageEditor threadId={threadId} id={id} text={text} onEnd={() => setEditing(false)} />
      </li>
    );
  }
  return (
    <li className="flex gap-2">
      <span className="grow truncate">{text}</span>
      <span className="text-faint">{locked ? 'being edited' : state}</span>
      {state === 'queued' && <Button name="Steer" onClick={() => act().steerQueuedMessage(threadId, id)} />}
      {isPlain && <Button name="Edit" onClick={async () => setEditing(await act().lockQueuedMessage(threadId, id))} />}
      {previousId && <Button name="Up" onClick={() => act().reorderQueuedMessages(threadId, id, previousId)} />}
      <Button name="Remove" onClick={() => act().removeQueuedMessage(threadId, id)} />
    </li>
  );
}

/** The message is locked, and must not stay so however the editing ends. */
function QueuedMessageEditor({
  threadId,
  id,
  text,
  onEnd,
}: {
  threadId: string;
  id: string;
  text: string;
  onEnd: () => void;
}) {
  useEffect(() => {
    const { unlockQueuedMessage } = act();
    return () => {
      markReleasedEdit(threadId, id);
      void unlockQueuedMessage(threadId, id);
    };
  }, [threadId, id]);
  const save = async (changed: string) => {
    if (await act().editQueuedMessage(threadId, id, changed, [])) onEnd();
  };
  return <TextEditor name="Queued message" text={text} onSave={save} onCancel={onEnd} />;
}
