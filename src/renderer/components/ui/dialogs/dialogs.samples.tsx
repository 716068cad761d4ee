import { useState } from 'react';
import { Line } from '../../../gallery/line';
import { useWindowKeys } from '../../../keys/use-window-keys';
import { Button } from '../controls/button';
import { TextField } from '../controls/text-field';
import { ContextMenu, useContextMenu } from '../menus/context-menu';
import { Dropdown } from '../menus/dropdown';
import { ITEMS } from '../menus/menus.samples';
import { DialogButtons } from './dialog-buttons';
import { Modal } from './modal';

export const title = 'Dialogs, and who takes the keys';

/** A dialog above a prompt above a running agent: each Escape ends the newest of them. */
export default function DialogSamples() {
  const [isOpen, setIsOpen] = useState(false);
  const [isAsking, setIsAsking] = useState(true);
  const [isRunning, setIsRunning] = useState(true);
  const [allowed, setAllowed] = useState(0);
  const [name, setName] = useState('hold.ts');

  useWindowKeys(
    'prompt',
    ({ key, target }) => {
      const isOnButton = (target as Element).matches('button, a'); // which Enter presses
      if (key === 'Escape') setIsAsking(false);
      else if (key === 'Enter' && !isOnButton) setAllowed(allowed + 1);
      else return false;
      return true;
    },
    { enabled: isAsking },
  );
  useWindowKeys(
    'agent',
    ({ key }) => {
      if (key === 'Escape') setIsRunning(false);
      return key === 'Escape';
    },
    { enabled: isRunning },
  );

  return (
    <>
      <p role="status" className="text-dim text-normal">
        Agent {isRunning ? 'running' : 'stopped'}, prompt {isAsking ? 'waiting' : 'denied'}, {allowed} allowed.
      </p>
      <Line>
        <Button onClick={() => setIsOpen(true)}>Delete {name}</Button>
        <Rename name={name} onRename={setName} />
      </Line>
      {isOpen && <DeleteDialog name={name} onClose={() => setIsOpen(false)} />}
    </>
  );
}

function DeleteDialog({ name, onClose }: { name: string; onClose(): void }) {
  const { contextMenu, showContextMenu, hideContextMenu } = useContextMenu();
  return (
    <Modal width={400} title={`Delete ${name}?`} onClose={onClose} onConfirm={onClose}>
      <p className="text-dim text-normal pt-1.5 pb-4">The file will be permanently deleted.</p>
      <TextField label="Reason" />
      <Line>
        <span className="py-4">
          <Dropdown options={['From this device', 'Everywhere']} triggerLabel="From this device" align="left" />
        </span>
        <Button onClick={(event) => showContextMenu(event, ITEMS)}>More</Button>
      </Line>
      {contextMenu && <ContextMenu {...contextMenu} onClose={hideContextMenu} />}
      <DialogButtons>
        <Button hotkey="esc" onClick={onClose}>
          Cancel
        </Button>
        <Button variant="danger" hotkey="Ctrl+⏎" onClick={onClose}>
          Delete
        </Button>
      </DialogButtons>
    </Modal>
  );
}

function Rename({ name, onRename }: { name: string; onRename(name: string): void }) {
  const [draft, setDraft] = useState<string | null>(null);
  if (draft === null) return <Button onClick={() => setDraft(name)}>Rename</Button>;
  return (
    <TextField
      aria-label="New name"
      autoFocus
      value={draft}
      onChange={(event) => setDraft(event.target.value)}
      onBlur={() => setDraft(null)}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' && event.key !== 'Escape') return;
        event.preventDefault();
        if (event.key === 'Enter') onRename(draft);
        setDraft(null);
      }}
    />
  );
}
