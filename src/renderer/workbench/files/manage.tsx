/*
 * Two buttons share one step, so the name field and the confirmation are never open together. Both
 * operations run through change, with a callback that returns a text for a refusal and null
 * otherwise, and on success they tell the parent the new path, or null. This part goes on drawing
 * the path it was given: the parent must answer onMoved by showing the new place.
 */
import type { VDevice } from '@vorn/gateway-api/devices';
import { fsDelete, fsRename } from '@vorn/toolbox-protocol/files';
import { useId, useState } from 'react';
import { Button } from '../../components/ui/button';
import { Modal } from '../../components/ui/modal';
import { Problem, TextBox } from '../controls';
import { nameIn, pathIn, readable } from './file-names';
import { useChange } from './use-change';

interface ManageProps {
  device: VDevice;
  path: string;
  /** Null: it is gone. */
  onMoved: (path: string | null) => void;
  disabled?: boolean;
}

/** Renames or deletes a file or folder. */
export function Manage({ device, path, onMoved, disabled }: ManageProps) {
  const [step, setStep] = useState<'rename' | 'delete' | null>(null);
  // Taken from path at the first render only, so a Manage that stayed mounted would keep an old
  // name; its parents get a new key when the path changes.
  const [name, setName] = useState(nameIn(path));
  const { isBusy, problem, change } = useChange(device);

  const rename = () =>
    change(async () => {
      if (!name || name === nameIn(path)) return null;
      // For /a/b and the name c this is /a/b/../c; onMoved then passes on the destination from the
      // answer, not this one.
      const destination = pathIn(pathIn(path, '..'), name);
      const result = await fsRename(device.deviceId, { source: path, destination });
      if (result.variant === 'destination_exists') return 'Something of this name is there already.';
      if (result.variant === 'not_found') return 'It is not there any more.';
      onMoved(result.destination);
      return null;
    });
  const remove = () =>
    change(async () => {
      // Closes the dialog first; progress and any problem then show by the buttons.
      setStep(null);
      const { variant } = await fsDelete(device.deviceId, { path, recursive: true });
      // Any other variant counts as gone, so one that leaves the entry in place has to be named
      // here.
      if (variant === 'not_empty' || variant === 'stale_read') return 'It changed meanwhile, and is still there.';
      onMoved(null);
      return null;
    });

  return (
    <>
      <div className="flex flex-wrap gap-2">
        <Button disabled={disabled} onClick={() => setStep(step === 'rename' ? null : 'rename')}>
          Rename
        </Button>
        <Button disabled={disabled} busy={isBusy} onClick={() => setStep('delete')}>
          Delete
        </Button>
      </div>
      {step === 'rename' && (
        <div className="flex gap-2">
          <TextBox name="New name" text={name} onChange={setName} onEnter={rename} />
          <Button busy={isBusy} onClick={rename}>
            Save name
          </Button>
        </div>
      )}
      <Problem text={problem} />
      {step === 'delete' && <ConfirmDelete name={nameIn(path)} onConfirm={remove} onClose={() => setStep(null)} />}
    </>
  );
}

function ConfirmDelete({ name, onConfirm, onClose }: { name: string; onConfirm: () => void; onClose: () => void }) {
  const titleId = useId();
  return (
    <Modal width={400} labelledBy={titleId} onClose={onClose} onConfirm={onConfirm}>
      <h3 id={titleId} className="text-highlight text-largest font-medium break-all">
        Delete {readable(name)}?
      </h3>
      <p className="text-dim pt-1.5 pb-4">It is deleted for good, with all that is in it.</p>
      <div className="flex justify-end gap-2">
        <Button onClick={onClose}>Cancel</Button>
        <Button variant="danger" onClick={onConfirm}>
          Delete for good
        </Button>
      </div>
    </Modal>
  );
}
