import { ConfirmModal } from '../../components/ui/dialogs/confirm-modal';
import type { TreeEntryRow } from '../../store/files/tree-controller';
import { readableName } from '../readable-name';

interface DeleteDialogProps {
  entry: TreeEntryRow;
  onConfirm(): void;
  onCancel(): void;
}

/** Asks before a file or folder is deleted. */
export const DeleteDialog = ({ entry: { name, kind }, ...rest }: DeleteDialogProps) => (
  <ConfirmModal
    title={`Delete ${readableName(name)}?`}
    body={
      kind === 'directory'
        ? 'The folder and everything inside it will be permanently deleted.'
        : 'The file will be permanently deleted.'
    }
    confirmLabel="Delete"
    {...rest}
  />
);
