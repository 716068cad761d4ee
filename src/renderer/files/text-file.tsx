import type { FsReadResult } from '@vorn/toolbox-protocol/operations/fs-read';
import { type Dispatch, type SetStateAction, useState } from 'react';
import { Button } from '../components/ui/controls/button';
import type { Place } from './files';
import { NameForm } from './name-form';
import { Problem } from './problem';
import { useTextFile } from './use-text-file';

interface TextFileProps {
  file: Place;
  content: Extract<FsReadResult, { variant: 'text' }>;
  typed: string | null;
  onType: Dispatch<SetStateAction<string | null>>;
  onOpen: (file: Place) => void;
}

export function TextFile({ file, onOpen, ...edited }: TextFileProps) {
  const { deviceId } = file;
  const { text, isReadOnly, isBusy, problem, save, saveOver, rename } = useTextFile({
    ...file,
    ...edited,
    onMove: (path) => onOpen({ deviceId, path }),
  });
  const [name, setName] = useState('');
  return (
    <>
      <Problem text={problem} />
      {isBusy && <p role="status">Working …</p>}
      {isReadOnly && <p>Read-only: saving would lose what can't be shown here.</p>}
      {!isBusy && !isReadOnly && !saveOver && <Button onClick={save}>Save</Button>}
      {!isBusy && edited.typed === null && (
        <NameForm label="New name" name={name} onType={setName} action="Rename" onSubmit={() => rename(name)} />
      )}
      <textarea
        aria-label="Text"
        className="border-line grow self-stretch border p-2 font-mono"
        readOnly={isReadOnly}
        value={text}
        onChange={(event) => edited.onType(event.target.value)}
      />
      {/* Not where "Save" was: the second click of a double one must not overwrite what nobody has seen. */}
      {!isBusy && saveOver && <Button onClick={saveOver}>Save over it</Button>}
    </>
  );
}
