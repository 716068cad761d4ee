import type { ReactNode } from 'react';
import { modHotkey } from '../../../keys/mod-hotkey';
import { Button } from '../controls/button';
import { DialogButtons } from './dialog-buttons';
import { Modal } from './modal';

interface ConfirmModalProps {
  title: string;
  /** What the action leads to. */
  body: ReactNode;
  confirmLabel: string;
  onConfirm(): void;
  onCancel(): void;
}

/** Asks before something is lost. Its owner shows it, and unmounts it on either answer. */
export function ConfirmModal({ title, body, confirmLabel, onConfirm, onCancel }: ConfirmModalProps) {
  return (
    <Modal width={400} title={title} onClose={onCancel} onConfirm={onConfirm}>
      <div className="text-dim text-normal pt-1.5">{body}</div>
      <DialogButtons>
        <Button hotkey="esc" onClick={onCancel}>
          Cancel
        </Button>
        <Button variant="danger" hotkey={modHotkey('Enter')} onClick={onConfirm}>
          {confirmLabel}
        </Button>
      </DialogButtons>
    </Modal>
  );
}
