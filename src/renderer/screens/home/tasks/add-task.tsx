import { Plus } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { draftText, useDraftText } from '../../../store/unsaved-texts/draft-text';
import { addTask, NEW_NOTE, NEW_TASKS } from './save-tasks';

/** The field for new tasks. A task that the gateway refuses comes back here. */
export function AddTask() {
  const [text, setText] = useDraftText(NEW_TASKS);
  const [note, setNote] = useDraftText(NEW_NOTE);
  /** Whether the user is writing the note of a task that came back. Also true if its row has just gone. */
  const [isNoting, setIsNoting] = useState(false);

  const add = () => {
    const titles = text.split('\n').flatMap((line) => line.trim() || []);
    if (titles.length === 0) return;
    setText('');
    setNote('');
    setIsNoting(false);
    for (const [index, title] of titles.entries()) {
      void addTask(title, index === 0 ? note.trim() : '').then(
        (isAdded) => isAdded || setIsNoting(draftText(NEW_NOTE) !== ''),
      );
    }
  };
  const addByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    add();
  };
  return (
    <form className="text-medium rounded-large outline-line grid grid-cols-[14px_1fr] gap-x-2.5 px-2.5 py-1.5 -outline-offset-1 has-focus:outline-1">
      <Plus size={14} aria-hidden="true" className={`mt-[3px] ${text ? 'text-highlight' : 'text-faint'}`} />
      <textarea
        rows={1}
        aria-label="Add task"
        placeholder="Add task"
        value={text}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={addByKey}
        className="text-highlight field-sizing-content resize-none outline-none"
      />
      {(note || isNoting) && (
        <textarea
          ref={isNoting ? goOnWriting : undefined}
          rows={1}
          aria-label="Note of the new task"
          placeholder="No additional context."
          value={note}
          onChange={({ target }) => setNote(target.value)}
          onFocus={() => setIsNoting(true)}
          className="text-normal text-muted placeholder:text-muted col-start-2 field-sizing-content resize-none outline-none"
        />
      )}
    </form>
  );
}

/** Moves the focus to this field if it was lost with the row in which the note was being written. */
function goOnWriting(field: HTMLTextAreaElement | null) {
  if (!field || document.activeElement !== document.body) return;
  field.focus();
  field.setSelectionRange(field.value.length, field.value.length);
}
