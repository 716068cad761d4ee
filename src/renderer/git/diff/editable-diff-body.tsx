import { lazy, Suspense, useSyncExternalStore } from 'react';
import { type EditedFileProps, useEditorSession } from '../../files/editor/use-editor-session';
import type { EditorSession } from '../../store/files/editing/editor-session';
import { BodyNote } from '../body-note';

const DiffBlock = lazy(() => import('../../code/diff-block'));

interface EditableDiffBodyProps extends EditedFileProps {
  /** The path's last part. */
  filename: string;
  /** The file's text at HEAD. */
  oldText: string;
  /** What to say when nothing differs. */
  emptyNote: string;
}

/** How a file differs from HEAD, to be edited in place. What was typed stays in the file's session when the diff goes. */
export function EditableDiffBody({ filename, oldText, emptyNote, ...file }: EditableDiffBodyProps) {
  const session = useEditorSession(file);
  return session && <SessionDiff {...{ session, filename, oldText, emptyNote }} />;
}

type SessionDiffProps = Pick<EditableDiffBodyProps, 'filename' | 'oldText' | 'emptyNote'> & { session: EditorSession };

function SessionDiff({ session, filename, oldText, emptyNote }: SessionDiffProps) {
  const text = useSyncExternalStore(session.subscribe, () => session.getSnapshot().buffer);
  if (text === oldText) return <BodyNote>{emptyNote}</BodyNote>;
  return (
    <Suspense>
      <DiffBlock name={filename} oldString={oldText} newString={text} expandable />
    </Suspense>
  );
}
