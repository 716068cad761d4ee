import type { FsReadResult } from '@vorn/toolbox-protocol/operations/fs-read';
import { type Dispatch, type SetStateAction, useState } from 'react';
import { Button, Problem, TextBox } from '../workbench/controls';
import type { Place } from './files';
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
      {!isBusy && !isReadOnly && !saveOver && <Button name="Save" onClick={save} />}
      {!isBusy && edited.typed === null && (
        <div className="flex gap-2">
          <TextBox name="New name" text={name} onChange={setName} onEnter={() => rename(name)} />
          <Button name="Rename" onClick={() => rename(name)} />
        </div>
      )}
      <textarea
        aria-label="Text"
        className="border-line grow self-stretch border p-2 font-mono"
        readOnly={isReadOnly}
        value={text}
        onChange={(event) => edited.onType(event.target.value)}
      />
      {/* Not where "Save" was: the second click of a double one must not overwrite what nobody has seen. */}
      {!isBusy && saveOver && <Button name="Save over it" onClick={saveOver} />}
    </>
  );
}
