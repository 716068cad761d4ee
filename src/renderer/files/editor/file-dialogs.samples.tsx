import { type ComponentType, useState } from 'react';
import { Button } from '../../components/ui/controls/button';
import { Line } from '../../gallery/line';
import { FileLineEndingsModal, FileMissingModal, FileTooLargeModal, StrandedEditsModal } from './file-dialogs';
import { SaveConflictModal } from './save-conflict-modal';

export const title = 'What can stand against editing a file';

const DIALOGS: Record<string, ComponentType<{ filename: string; onClose(): void }>> = {
  'Line endings': ({ filename, onClose }) => (
    <FileLineEndingsModal filename={filename} path={filename} local obstacle="mixed" onCancel={onClose} />
  ),
  'Too large': ({ filename, onClose }) => (
    <FileTooLargeModal filename={filename} path={filename} local onCancel={onClose} />
  ),
  Missing: ({ filename, onClose }) => (
    <FileMissingModal filename={filename} onRestore={onClose} onCloseFile={onClose} onCancel={onClose} />
  ),
  Stranded: ({ filename, onClose }) => (
    <StrandedEditsModal filename={filename} onCopy={onClose} onDiscard={onClose} onCancel={onClose} />
  ),
  Conflict: ({ filename, onClose }) => <SaveConflictModal filename={filename} onConfirm={onClose} onCancel={onClose} />,
};

export default function FileModalSamples() {
  const [dialog, setDialog] = useState<string | null>(null);
  const Dialog = dialog === null ? null : DIALOGS[dialog];
  return (
    <>
      <Line>
        {Object.keys(DIALOGS).map((name) => (
          <Button key={name} onClick={() => setDialog(name)}>
            {name}
          </Button>
        ))}
      </Line>
      {Dialog && <Dialog filename="hold.ts" onClose={() => setDialog(null)} />}
    </>
  );
}
