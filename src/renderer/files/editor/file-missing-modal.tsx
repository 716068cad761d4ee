import { Button } from '../../components/ui/controls/button';
import { modHotkey } from '../../keys/mod-hotkey';
import { FileModal } from './file-modal';

interface FileMissingModalProps {
  filename: string;
  onRestore(): void;
  onCloseFile(): void;
  onCancel(): void;
}

export function FileMissingModal({ filename, onRestore, onCloseFile, onCancel }: FileMissingModalProps) {
  return (
    <FileModal
      titleId="file-missing-title"
      title="File not found"
      filename={filename}
      buttons={
        <>
          <Button className="text-error-ink!" onClick={onCloseFile}>
            Close file
          </Button>
          <Button variant="primary" hotkey={modHotkey('Enter')} onClick={onRestore}>
            Restore file
          </Button>
        </>
      }
      onCancel={onCancel}
      onConfirm={onRestore}
    >
      {
        ' is no longer at this path — it may have been moved, renamed, or deleted. You can restore it with your changes, or close it and discard them.'
      }
    </FileModal>
  );
}
