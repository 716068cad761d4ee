import { plainTextOf } from '@vorn/client-core/text/text-form';
import { type ReactNode, useMemo, useState } from 'react';
import { useIsReadOnly } from '../../files/edit-state';
import { FileDialogs } from '../../files/editor/file-dialogs';
import { type EditedFileProps, sourceOf, useEditorSession, useSnapshot } from '../../files/editor/use-editor-session';
import { useSave } from '../../files/editor/use-save';
import type { EditorSession } from '../../store/files/editing/editor-session';
import { fileRef } from '../../store/files/resource-ref';
import { DiffEditor } from './diff-editor';

interface EditableDiffBodyProps extends EditedFileProps {
  /** The path's last part. */
  filename: string;
  /** The file's text at HEAD. */
  oldText: string;
  /** What to show if no line differs. */
  emptyNote: ReactNode;
}

/**
 * Shows how a file differs from HEAD, and lets people edit it. What was typed stays in the file's session when the diff
 * goes.
 */
export function EditableDiffBody(props: EditableDiffBodyProps) {
  const session = useEditorSession(props);
  return session && <SessionDiff session={session} {...props} />;
}

function SessionDiff({
  session,
  sessionKey,
  filename,
  path,
  deviceId,
  oldText,
  emptyNote,
}: EditableDiffBodyProps & { session: EditorSession }) {
  const isReadOnly = useIsReadOnly(session);
  const isMissing = useSnapshot(session, ({ missing }) => missing);
  const isStranded = useSnapshot(session, ({ stranded }) => stranded);
  const headText = useMemo(() => plainTextOf(oldText), [oldText]);
  const source = useMemo(() => sourceOf(session), [session]);
  const [isExplaining, setIsExplaining] = useState(false);
  const [save, question] = useSave({ session, filename, onSaveBlocked: () => setIsExplaining(true) });
  const isBlocked = isMissing || isStranded;
  if (isExplaining && !isBlocked) setIsExplaining(false); // the problem was solved elsewhere

  return (
    <>
      <DiffEditor {...{ filename, headText, source, emptyNote }} isReadOnly={isReadOnly} onSave={save} />
      {question}
      {isExplaining && (
        <FileDialogs
          name={filename}
          sessionKey={sessionKey}
          resource={fileRef(deviceId, path)}
          open={isMissing ? 'missing' : 'warning'}
          edit={{ isStranded, obstacle: null }}
          onClose={() => setIsExplaining(false)}
          onCloseFile={() => {}}
        />
      )}
    </>
  );
}
