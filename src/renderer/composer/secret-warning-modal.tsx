import { Button } from '../components/ui/controls/button';
import { DialogButtons } from '../components/ui/dialogs/dialog-buttons';
import { Modal } from '../components/ui/dialogs/modal';

interface SecretWarningModalProps {
  onConfirm(): void;
  onCancel(): void;
}

export function SecretWarningModal({ onConfirm, onCancel }: SecretWarningModalProps) {
  return (
    <Modal width={400} title="Send this?" onClose={onCancel}>
      <p className="text-dim text-normal pt-1.5 text-pretty">
        This message looks like it might contain a secret, such as an API key or private key. Are you sure you want to
        send it?
      </p>
      <DialogButtons>
        <Button onClick={onConfirm}>Send anyway</Button>
        <Button variant="primary" hotkey="esc" onClick={onCancel}>
          Don't send
        </Button>
      </DialogButtons>
    </Modal>
  );
}
