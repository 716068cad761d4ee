import type { EditObstacle } from '../../store/files/editing/edit-obstacle';
import { FileModal, ViewingButtons } from './file-modal';

const REASONS = {
  'bare-cr': 'contains bare carriage returns.',
  mixed: 'mixes CRLF and LF line endings.',
  'not-utf8': 'is not valid UTF-8.',
};

interface FileLineEndingsModalProps {
  filename: string;
  path: string;
  /** The file is on this machine. */
  local: boolean;
  obstacle: Exclude<EditObstacle, 'too-long'>;
  onCancel(): void;
}

/** Says that a file can't be edited, since saving would change more than the user did. */
export function FileLineEndingsModal({ filename, path, local, obstacle, onCancel }: FileLineEndingsModalProps) {
  return (
    <FileModal
      titleId="file-line-endings-title"
      title="Can't edit this file"
      filename={filename}
      buttons={<ViewingButtons {...{ path, local, onCancel }} />}
      onCancel={onCancel}
      onConfirm={onCancel}
    >
      {` ${REASONS[obstacle]} Unable to edit safely.`}
    </FileModal>
  );
}
