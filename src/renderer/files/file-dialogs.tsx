import { closeSession, getSession } from '../store/files/editing/editor-sessions';
import { fileStore } from '../store/files/file-store';
import type { FileRef } from '../store/files/resource-ref';
import type { EditState } from './edit-state';
import { FileLineEndingsModal } from './editor/file-line-endings-modal';
import { FileMissingModal } from './editor/file-missing-modal';
import { FileTooLargeModal } from './editor/file-too-large-modal';
import { StrandedEditsModal } from './editor/stranded-edits-modal';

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
