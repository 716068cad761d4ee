import type { VDevice } from '@vorn/gateway-api/devices';
import type { FsReadResult } from '@vorn/toolbox-protocol/file-results';
import { type FsWriteInput, fsRead, fsWrite } from '@vorn/toolbox-protocol/files';
import { useEffect, useState } from 'react';
import { Button } from '../../components/ui/button';
import { EDITABLE_MAX_CHARS, type EditObstacle, editObstacle } from '../../files/edit-obstacle';
import { detectLineEnding, normalizeLineEndings, restoreLineEndings } from '../../files/line-endings';
import { Problem } from '../controls';
import { useChange } from './use-change';

const READ_ONLY: Record<EditObstacle, string> = {
  'too-long': 'Read-only: the file is too large to edit, and only its beginning is shown.',
  'not-utf8': 'Read-only: the file holds bytes that are no text, and saving would destroy them.',
  'bare-cr': 'Read-only: the file has line endings that saving would change.',
  mixed: 'Read-only: the file mixes two kinds of line endings, and saving would change them.',
};

const UNANSWERED = 'No answer came: this may have been saved or not. Save again to be sure.';

interface TextFileProps {
  device: VDevice;
  path: string;
  file: Extract<FsReadResult, { variant: 'text' }>;
  onUnsaved: (isUnsaved: boolean) => void;
  onReload: () => void;
}

export function TextFile({ device, path, file, onUnsaved, onReload }: TextFileProps) {
  const obstacle = editObstacle(file);
  const [saved, setSaved] = useState({
    text: normalizeLineEndings(file.content.slice(0, EDITABLE_MAX_CHARS)),
    token: file.readToken,
  });
  const [text, setText] = useState(saved.text);
  /** Another program has changed the file: what is on the disk now. */
  const [conflict, setConflict] = useState<{ token: string | null } | null>(null);
  const { isBusy, problem, change } = useChange(device, UNANSWERED);
  const isUnsaved = text !== saved.text;
  useEffect(() => {
    onUnsaved(isUnsaved);
    return () => onUnsaved(false);
  }, [isUnsaved, onUnsaved]);

  useEffect(() => {
    if (!isUnsaved) return;
    const askFirst = (event: BeforeUnloadEvent) => event.preventDefault();
    addEventListener('beforeunload', askFirst);
    return () => removeEventListener('beforeunload', askFirst);
  }, [isUnsaved]);

  const save = (guard: Pick<FsWriteInput, 'expectedReadToken' | 'overwriteUnread'>) =>
    change(async () => {
      const ending = detectLineEnding(file.content);
      const content = restoreLineEndings(text, ending);
      let result = await fsWrite(device.deviceId, { path, content, ...guard });
      if (result.variant === 'stale_read') {
        // The text may be as it was, or this very one, saved by an attempt whose answer was lost.
        const there = await fsRead(device.deviceId, { path });
        const known = [content, restoreLineEndings(saved.text, ending)];
        if (there.variant === 'text' && there.readToken && !editObstacle(there) && known.includes(there.content)) {
          result = await fsWrite(device.deviceId, { path, content, expectedReadToken: there.readToken });
        }
      }
      if (result.variant === 'written') setSaved({ text, token: result.readToken });
      setConflict(result.variant === 'written' ? null : { token: result.currentToken });
      return null;
    });

  return (
    <>
      {obstacle && <p role="status">{READ_ONLY[obstacle]}</p>}
      {!obstacle && (
        <div className="flex flex-wrap items-center gap-2">
          <Button
            variant="primary"
            disabled={!isUnsaved || conflict !== null}
            busy={isBusy}
            onClick={() => save({ expectedReadToken: saved.token ?? undefined })}
          >
            Save
          </Button>
          <Button disabled={!isUnsaved} onClick={onReload}>
            Discard changes
          </Button>
          <p role="status" className="text-dim">
            {isUnsaved ? 'Not saved yet: nothing else opens until then.' : 'Saved'}
          </p>
        </div>
      )}
      <Problem text={problem} />
      {conflict && (
        <div className="flex flex-wrap items-center gap-2">
          <Problem text="Another program changed this file. What you typed is still here, and not saved." />
          <Button onClick={onReload}>Drop mine and load the file</Button>
          <Button
            variant="danger"
            busy={isBusy}
            onClick={() =>
              save(conflict.token === null ? { overwriteUnread: true } : { expectedReadToken: conflict.token })
            }
          >
            Save over it
          </Button>
        </div>
      )}
      <textarea
        aria-label="Text"
        spellCheck={false}
        readOnly={obstacle !== null}
        className="rounded-large border-line bg-popover-bg text-small min-h-64 grow resize-none border p-2 font-mono whitespace-pre"
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
    </>
  );
}
