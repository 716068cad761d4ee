/*
 * Shows one text file in an editable box and writes the edits back to the device, or renames the
 * file there. Unsaved text lives with the parent as `typed`, while the last saved text and its
 * token live here, so the box shows `typed` when there is one and the saved text otherwise. Saving
 * and renaming both run through `change`, which hides the buttons meanwhile and shows the failure.
 * A save refused as stale leads to a separate button that overwrites with the newer token.
 */
import { detectLineEnding, normalizeLineEndings, restoreLineEndings } from '@vorn/client-core/text/line-endings';
import { fsRename, fsWrite } from '@vorn/toolbox-protocol/files';
import type { FsReadResult } from '@vorn/toolbox-protocol/operations/fs-read';
import { type Dispatch, type SetStateAction, useState } from 'react';
import { EDITABLE_MAX_CHARS, editObstacle } from '../../files/edit-obstacle';
import { Button, Problem, TextBox } from '../controls';
import type { Place } from './files';
import { failureText } from './from-device';

interface TextFileProps {
  file: Place;
  content: Extract<FsReadResult, { variant: 'text' }>;
  /**
   * Null means nothing is unsaved. An empty string is an edit too, one that emptied the file,
   * which is why the checks compare with null.
   */
  typed: string | null;
  onType: Dispatch<SetStateAction<string | null>>;
  onOpen: (file: Place) => void;
}

export function TextFile({ file: { deviceId, path }, content, typed, onType, onOpen }: TextFileProps) {
  // Read from `content` on the first render only; after that, saves alone move it on. The token
  // goes out with the next save, so text and token have to change together.
  const [saved, setSaved] = useState({
    text: normalizeLineEndings(content.content.slice(0, EDITABLE_MAX_CHARS)),
    token: content.readToken,
  });
  const [name, setName] = useState('');
  const [isBusy, setIsBusy] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  /** Another program has changed the file: what is on the disk now. */
  const [conflict, setConflict] = useState<{ token: string | null } | null>(null);
  const text = typed ?? saved.text;
  const isReadOnly = editObstacle(content) !== null;

  /** `make` answers why the device did not do it, or null when it did. */
  const change = async (make: () => Promise<string | null>) => {
    setIsBusy(true);
    // A rejected call becomes text here, so the line that ends the busy state is still reached.
    setProblem(await make().catch(failureText));
    setIsBusy(false);
  };
  const save = (token: string | null) =>
    change(async () => {
      // The box works on normalized line endings, so the file's own style has to be detected in
      // the content as it was read, not in `saved.text`.
      const restored = restoreLineEndings(text, detectLineEnding(content.content));
      const result = await fsWrite(deviceId, { path, content: restored, expectedReadToken: token ?? undefined });
      if (result.variant === 'stale_read') {
        // While this is set, the plain Save button is gone, and "Save over it" sends this token.
        // Should the file change yet again in between, that save can be refused as stale as well.
        setConflict({ token: result.currentToken });
        return 'Another program changed this file. What you typed is not saved.';
      }
      setConflict(null);
      setSaved({ text, token: result.readToken });
      // The box stays editable during the write. If "ab" was sent and the box now holds "abc", the
      // two differ and "abc" stays unsaved; if it still holds "ab", null lets the box fall back to
      // the saved text.
      onType((now) => (now === text ? null : now));
      return null;
    });
  // Offered only while `typed` is null, because success makes the parent open another path.
  const rename = () =>
    change(async () => {
      if (!name) return 'Write a name first.';
      // Keeps the folder: for "/a/b.txt" and "c.txt" the last slash is at 2, the slice gives
      // "/a/", and the result is "/a/c.txt". Without a slash, -1 + 1 makes the slice empty and the
      // bare name remains.
      const destination = path.slice(0, path.lastIndexOf('/') + 1) + name;
      const { variant } = await fsRename(deviceId, { source: path, destination });
      if (variant === 'destination_exists') return 'Something of this name is there already.';
      if (variant === 'not_found') return 'This file is not there any more.';
      onOpen({ deviceId, path: destination });
      return null;
    });

  return (
    <>
      <Problem text={problem} />
      {isBusy && <p role="status">Working …</p>}
      {isReadOnly && <p>Read-only: saving would lose what can't be shown here.</p>}
      {!isBusy && !isReadOnly && !conflict && <Button name="Save" onClick={() => save(saved.token)} />}
      {!isBusy && typed === null && (
        <div className="flex gap-2">
          <TextBox name="New name" text={name} onChange={setName} onEnter={rename} />
          <Button name="Rename" onClick={rename} />
        </div>
      )}
      <textarea
        aria-label="Text"
        className="border-line grow self-stretch border p-2 font-mono"
        readOnly={isReadOnly}
        value={text}
        onChange={(event) => onType(event.target.value)}
      />
      {/* Not where "Save" was: the second click of a double one must not overwrite what nobody has seen. */}
      {!isBusy && conflict && <Button name="Save over it" onClick={() => save(conflict.token)} />}
    </>
  );
}
