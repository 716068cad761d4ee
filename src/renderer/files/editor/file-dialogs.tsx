import { Button } from '../../components/ui/controls/button';
import { modHotkey } from '../../keys/mod-hotkey';
import type { EditObstacle } from '../../store/files/editing/edit-obstacle';
import { closeSession, getSession } from '../../store/files/editing/editor-sessions';
import { fileStore } from '../../store/files/file-store';
import type { FileRef } from '../../store/files/resource-ref';
import type { EditState } from '../edit-state';
import { FileModal } from './file-dialog-frame';

/** The file is gone, or something keeps it from being edited or saved. */
export type OpenDialog = 'missing' | 'warning';

interface FileDialogsProps {
  name: string;
  sessionKey: string;
  resource: FileRef;
  open: OpenDialog;
  edit: Pick<EditState, 'isStranded' | 'obstacle'>;
  onClose(): void;
  /** The user gives up a file that is gone. */
  onCloseFile(): void;
}

/** Says why a file can't be edited or saved, and offers ways out. */
export function FileDialogs({ name, sessionKey, resource, open, edit, onClose, onCloseFile }: FileDialogsProps) {
  const session = getSession(sessionKey);
  if (open === 'missing') {
    if (!session) return null;
    return (
      <FileMissingModal
        filename={name}
        onCancel={onClose}
        onRestore={() => {
          onClose();
          void session.flush().then(() => fileStore().invalidate(resource));
        }}
        onCloseFile={() => {
          onClose();
          onCloseFile();
          closeSession(sessionKey);
        }}
      />
    );
  }
  if (edit.isStranded && session) {
    const discard = () => {
      onClose();
      closeSession(sessionKey);
    };
    return (
      <StrandedEditsModal
        filename={name}
        onCancel={onClose}
        onDiscard={discard}
        onCopy={() => {
          // If the clipboard refuses the text, nothing is discarded.
          navigator.clipboard.writeText(session.getSnapshot().buffer).then(discard, () => {});
        }}
      />
    );
  }
  const about = { filename: name, path: resource.path, local: resource.device === null, onCancel: onClose };
  if (edit.obstacle && edit.obstacle !== 'too-long') {
    return <FileLineEndingsModal {...about} obstacle={edit.obstacle} />;
  }
  return <FileTooLargeModal {...about} />;
}

interface FileMissingModalProps {
  filename: string;
  onRestore(): void;
  onCloseFile(): void;
  onCancel(): void;
}

export function FileMissingModal({ filename, onRestore, onCloseFile, onCancel }: FileMissingModalProps) {
  return (
    <FileModal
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

interface StrandedEditsModalProps {
  filename: string;
  onCopy(): void;
  onDiscard(): void;
  onCancel(): void;
}

export function StrandedEditsModal({ filename, onCopy, onDiscard, onCancel }: StrandedEditsModalProps) {
  return (
    <FileModal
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

interface ViewingButtonsProps {
  path: string;
  local: boolean;
  onCancel(): void;
}

/** The buttons for a file that can only be viewed here. */
function ViewingButtons({ path, local, onCancel }: ViewingButtonsProps) {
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
