import { type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { DialogButtons } from '../../components/ui/dialogs/dialog-buttons';
import { Modal } from '../../components/ui/dialogs/modal';
import { useWindowKeys } from '../../keys/use-window-keys';

interface FileModalProps {
  title: string;
  filename: string;
  /** Continues the sentence that the file's name begins. */
  children: string;
  /** The main button comes last. */
  buttons: ReactNode;
  onCancel(): void;
  onConfirm(): void;
}

/** Says why a file can't be edited or saved, and offers ways out. */
export function FileModal({ title, filename, children, buttons, onCancel, onConfirm }: FileModalProps) {
  useKeysForText(onCancel);
  return (
    <Modal width={400} title={title} onClose={onCancel} onConfirm={onConfirm}>
      <p className="text-dim text-normal pt-1.5 text-pretty wrap-anywhere">
        <strong className="text-highlight font-medium">{filename}</strong>
        {children}
      </p>
      <DialogButtons>{buttons}</DialogButtons>
    </Modal>
  );
}

/** Nobody reads a question and reacts faster. */
const READING_MS = 500;

/**
 * People press the keys to save, and type on. The dialog that this opens then closes, and the keys go to the text: on
 * the dialog's buttons, they could discard it.
 */
function useKeysForText(close: () => void) {
  const [opened] = useState(() => ({ over: document.activeElement, at: performance.now() }));
  // Before the dialog is asked.
  useWindowKeys('shortcut', ({ key, ctrlKey, metaKey, altKey, timeStamp }) => {
    const isTyped = [...key].length === 1 || ['Enter', 'Tab', 'Backspace'].includes(key);
    const isForText = opened.over instanceof HTMLTextAreaElement && !opened.over.readOnly;
    if (!isTyped || ctrlKey || metaKey || altKey || !isForText || timeStamp - opened.at > READING_MS) return false;
    flushSync(close);
    // Other keys act on the text by themselves, which has the focus by now.
    return key === 'Tab' && document.execCommand('insertText', false, '\t');
  });
}
