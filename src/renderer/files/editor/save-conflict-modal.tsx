import { Button } from '../../components/ui/controls/button';
import { modHotkey } from '../../keys/mod-hotkey';
import { FileModal } from './file-dialog-frame';

interface SaveConflictModalProps {
  filename: string;
  onConfirm(): void;
  onCancel(): void;
}

/** Asks before a save replaces what others have written in the same places. */
export function SaveConflictModal({ filename, onConfirm, onCancel }: SaveConflictModalProps) {
  return (
    <FileModal
      title="Overwrite changes?"
      filename={filename}
      buttons={
        <>
          <Button hotkey="esc" onClick={onCancel}>
            Cancel
          </Button>
          <Button variant="danger" hotkey={modHotkey('Enter')} onClick={onConfirm}>
            Overwrite
          </Button>
        </>
      }
      onCancel={onCancel}
      onConfirm={onConfirm}
    >
      {' changed in ways that conflict with your unsaved edits. Saving will replace those changes with your version.'}
    </FileModal>
  );
}
