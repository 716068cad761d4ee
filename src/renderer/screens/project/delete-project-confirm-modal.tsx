import { ConfirmModal } from '../../components/ui/dialogs/confirm-modal';

interface DeleteProjectConfirmModalProps {
  projectName: string;
  onConfirm(): void;
  onCancel(): void;
}

export const DeleteProjectConfirmModal = ({ projectName, ...rest }: DeleteProjectConfirmModalProps) => (
  <ConfirmModal
    title="Delete project?"
    body={
      <p className="wrap-anywhere">
        <strong className="text-highlight font-medium">{projectName}</strong> will be deleted. Its threads will move to{' '}
        <strong className="text-highlight font-medium whitespace-nowrap">No Project</strong>.
      </p>
    }
    confirmLabel="Delete"
    {...rest}
  />
);
