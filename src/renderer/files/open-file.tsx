/*
 * Shows one file of a device and holds what is typed into it. That state lies here, above the text
 * field, because the button's words and the question before leaving depend on it too.
 */
import { fsRead } from '@vorn/toolbox-protocol/files';
import { useCallback, useState } from 'react';
import { Button } from '../components/ui/controls/button';
import { useAskBeforeLeaving } from '../window/ask-before-leaving';
import type { Place } from './files';
import { FromDevice } from './from-device';
import { readableName } from './readable-name';
import { TextFile } from './text-file';

interface OpenFileProps {
  file: Place;
  onOpen: (file: Place) => void;
  onClose: () => void;
}

export function OpenFile({ file, onOpen, onClose }: OpenFileProps) {
  /** Null: nothing that is not saved. */
  const [typed, setTyped] = useState<string | null>(null);
  // An emptied text is '' and counts as unsaved, which a check for truth would miss.
  const isUnsaved = typed !== null;
  // Depends on the `file` object, not on its path: an equal but new object reads the file again.
  const read = useCallback(() => fsRead(file.deviceId, { path: file.path }), [file]);
  useAskBeforeLeaving(isUnsaved);
  return (
    <section aria-label="File" className="flex grow flex-col items-start gap-2 p-2">
      <h2>{readableName(file.path)}</h2>
      <Button onClick={onClose}>{isUnsaved ? 'Discard changes' : 'Close'}</Button>
      <FromDevice read={read}>
        {(content) =>
          content.variant === 'text' ? (
            <TextFile file={file} content={content} typed={typed} onType={setTyped} onOpen={onOpen} />
          ) : (
            <p>This is no text that can be shown.</p>
          )
        }
      </FromDevice>
    </section>
  );
}
