import { Button } from '../../components/ui/controls/button';
import { modHotkey } from '../../keys/mod-hotkey';
import { FileModal } from './file-modal';

interface StrandedEditsModalProps {
  filename: string;
  onCopy(): void;
  onDiscard(): void;
  onCancel(): void;
}

export function StrandedEditsModal({ filename, onCopy, onDiscard, onCancel }: StrandedEditsModalProps) {
  return (
    <FileModal
      titleId="stranded-edits-title"
      title="Edits can't be saved"
      filename={filename}
      buttons={
        <>
          <Button className="text-error-ink!" onClick={onDiscard}>
            Discard edits
          </Button>
          <Button variant="primary" hotkey={modHotkey('Enter')} onClick={onCopy}>
            Copy edits
          </Button>
        </>
      }
      onCancel={onCancel}
      onConfirm={onCopy}
    >
      {
        " changed in ways the editor can't merge, so your unsaved edits can't be saved back. Copy them to keep them, or discard them."
      }
    </FileModal>
  );
}
