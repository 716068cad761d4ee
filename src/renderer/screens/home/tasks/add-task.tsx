import { Plus } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { useDraftText } from '../../../store/unsaved-texts/use-auto-save';
import { addTask, NEW_NOTE, NEW_TASKS } from './new-task';

/** The line in which tasks are written. What the gateway doesn't take comes back here. */
export function AddTask() {
  const [text, setText] = useDraftText(NEW_TASKS);
  const [note, setNote] = useDraftText(NEW_NOTE);
  const [hasComeBack, setHasComeBack] = useState(false);

  const add = () => {
    const titles = text.split('\n').flatMap((line) => line.trim() || []);
    if (titles.length === 0) return;
    setText('');
    setNote('');
    for (const [index, title] of titles.entries()) {
      void addTask(title, index === 0 ? note.trim() : '').then((isAdded) => isAdded || setHasComeBack(true));
    }
  };
  const addByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    add();
  };
  return (
    <form className="text-medium flex gap-2.5 px-2.5 py-1.5">
      <Plus size={14} aria-hidden="true" className={`mt-[3px] shrink-0 ${text ? 'text-highlight' : 'text-faint'}`} />
      <div className="min-w-0 flex-1">
        <textarea
          rows={1}
          aria-label="Add task"
          placeholder="Add task"
          value={text}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={addByKey}
          className="text-highlight placeholder:text-faint block field-sizing-content w-full resize-none outline-none"
        />
        {note && (
          <textarea
            // The row in which it was being written has gone.
            ref={(field) => (hasComeBack && document.activeElement === document.body ? field?.focus() : undefined)}
            rows={1}
            aria-label="Note of the new task"
            value={note}
            onChange={({ target }) => setNote(target.value)}
            className="text-normal text-muted block field-sizing-content w-full resize-none outline-none"
          />
        )}
      </div>
    </form>
  );
}
