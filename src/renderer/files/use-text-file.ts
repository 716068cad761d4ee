import { detectLineEnding, normalizeLineEndings, restoreLineEndings } from '@vorn/client-core/text/line-endings';
import { fsRename, fsWrite } from '@vorn/toolbox-protocol/files';
import type { FsReadResult } from '@vorn/toolbox-protocol/operations/fs-read';
import { type Dispatch, type SetStateAction, useState } from 'react';
import { EDITABLE_MAX_CHARS, editObstacle } from './edit-obstacle';
import { deviceFailureText } from './use-device-answer';

interface OpenTextFile {
  deviceId: string | null;
  path: string;
  content: Extract<FsReadResult, { variant: 'text' }>;
  /** Null: nothing that is not saved. */
  typed: string | null;
  onType: Dispatch<SetStateAction<string | null>>;
  /** The file has another path now. */
  onMove: (path: string) => void;
}

/** Saves and renames a text file that the user edits. What another program has written since is not lost unseen. */
export function useTextFile({ deviceId, path, content, typed, onType, onMove }: OpenTextFile) {
  const [saved, setSaved] = useState({
    text: normalizeLineEndings(content.content.slice(0, EDITABLE_MAX_CHARS)),
    token: content.readToken,
  });
  const [isBusy, setIsBusy] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  /** Another program has changed the file: what is on the disk now. */
  const [conflict, setConflict] = useState<{ token: string | null } | null>(null);
  const text = typed ?? saved.text;

  /** `make` returns why the device did not do it, or null when it did. */
  const change = async (make: () => Promise<string | null>) => {
    setIsBusy(true);
    setProblem(await make().catch(deviceFailureText));
    setIsBusy(false);
  };
  const write = (token: string | null) =>
    change(async () => {
      const restored = restoreLineEndings(text, detectLineEnding(content.content));
      const result = await fsWrite(deviceId, { path, content: restored, expectedReadToken: token ?? undefined });
      if (result.variant === 'stale_read') {
        setConflict({ token: result.currentToken });
        return 'Another program changed this file. What you typed is not saved.';
      }
      setConflict(null);
      setSaved({ text, token: result.readToken });
      onType((now) => (now === text ? null : now));
      return null;
    });

  return {
    text,
    isReadOnly: editObstacle(content) !== null,
    isBusy,
    problem,
    save: () => write(saved.token),
    /** There while another program's text is on the disk, which it replaces. */
    saveOver: conflict && (() => write(conflict.token)),
    rename: (name: string) =>
      change(async () => {
        if (!name) return 'Write a name first.';
        const destination = path.slice(0, path.lastIndexOf('/') + 1) + name;
        const { variant } = await fsRename(deviceId, { source: path, destination });
        if (variant === 'destination_exists') return 'Something of this name is there already.';
        if (variant === 'not_found') return 'This file is not there any more.';
        onMove(destination);
        return null;
      }),
  };
}
