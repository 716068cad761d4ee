import type { ReactNode } from 'react';
import { Button } from '../../components/ui/controls/button';
import { DialogButtons } from '../../components/ui/dialogs/dialog-buttons';
import { Modal } from '../../components/ui/dialogs/modal';

interface FileModalProps {
  titleId: string;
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
export function FileModal({ titleId, title, filename, children, buttons, onCancel, onConfirm }: FileModalProps) {
  return (
    <Modal width={400} labelledBy={titleId} onClose={onCancel} onConfirm={onConfirm}>
      <h3 id={titleId} className="text-highlight text-largest font-medium">
        {title}
      </h3>
      <p className="text-dim text-normal pt-1.5 text-pretty wrap-anywhere">
        <strong className="text-highlight font-medium">{filename}</strong>
        {children}
      </p>
      <DialogButtons>{buttons}</DialogButtons>
    </Modal>
  );
}

interface ViewingButtonsProps {
  path: string;
  local: boolean;
  onCancel(): void;
}

/** The buttons for a file that can only be viewed here. */
export function ViewingButtons({ path, local, onCancel }: ViewingButtonsProps) {
  const reveal = () => {
    void desktopBridge.showItemInFolder(path);
    onCancel();
  };
  return (
    <>
      {local && <Button onClick={reveal}>Show in Finder</Button>}
      <Button variant="primary" onClick={onCancel}>
        Continue viewing
      </Button>
    </>
  );
}
