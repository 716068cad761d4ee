import { FileModal, ViewingButtons } from './file-modal';

interface FileTooLargeModalProps {
  filename: string;
  path: string;
  /** The file is on this machine. */
  local: boolean;
  onCancel(): void;
}

export function FileTooLargeModal({ filename, path, local, onCancel }: FileTooLargeModalProps) {
  return (
    <FileModal
      titleId="file-too-large-title"
      title="Too large to edit"
      filename={filename}
      buttons={<ViewingButtons {...{ path, local, onCancel }} />}
      onCancel={onCancel}
      onConfirm={onCancel}
    >
      {` is too large to edit here. You can keep viewing it${local ? ', or open it in another editor' : ''}.`}
    </FileModal>
  );
}
