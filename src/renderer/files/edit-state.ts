import { quickToDraw } from '../components/ui/quick-text';
import { type EditObstacle, editObstacle, READ_WINDOW_LINES } from '../store/files/editing/edit-obstacle';
import type { EditorSnapshot } from '../store/files/editing/editor-session';
import type { ResourceDoc } from '../store/files/resource-doc';

/** The part of a file's edit session that views need. Unlike the text, it rarely changes. */
export interface EditSessionState extends Pick<EditorSnapshot, 'editable' | 'missing' | 'stranded'> {
  isUnsaved: boolean;
}

export interface EditState {
  /** Why the text on the disk can't be edited. */
  obstacle: EditObstacle | null;
  /** The session has found the file gone, maybe before the file store. */
  isMissing: boolean;
  /** What was typed can't be saved. */
  isStranded: boolean;
  showsEditor: boolean;
  /** The session has found that the file can't be edited any more. */
  isOutgrown: boolean;
}

/** A text area shows all that is in a text. With more accents on its letters than this, it ends the window. */
const MAX_PILED_ACCENTS = 1000;

export function obstacleOf(doc: ResourceDoc | null): EditObstacle | null {
  if (doc?.kind !== 'text') return null;
  const piled = doc.content.length - quickToDraw(doc.content).length;
  return doc.lines > READ_WINDOW_LINES || piled > MAX_PILED_ACCENTS ? 'too-long' : editObstacle(doc);
}

/** Returns how a file stands in its editor, which stays open while closing it would lose unsaved text. */
export function editStateOf(
  doc: ResourceDoc | null,
  obstacle: EditObstacle | null,
  session: EditSessionState | null,
  hasDevice: boolean,
): EditState {
  const isText = doc?.kind === 'text';
  const isOutgrown = isText && session?.editable === false;
  if (!hasDevice) return { obstacle, isMissing: false, isStranded: false, showsEditor: false, isOutgrown };
  const isGone = doc?.kind === 'unavailable' && doc.reason === 'not-found';
  return {
    obstacle,
    isMissing: session?.missing === true,
    isStranded: session?.stranded === true,
    // Who comes from another view of the file needn't wait for it to be read again.
    showsEditor: (isText && obstacle === null) || ((!doc || isGone) && session !== null) || session?.isUnsaved === true,
    isOutgrown,
  };
}

const WARNINGS = {
  'bare-cr': "Can't edit — file contains bare carriage returns",
  mixed: "Can't edit — file contains mixed line endings",
  'not-utf8': "Can't edit — file is not valid UTF-8",
  'too-long': 'Too large to edit',
};

/** Returns what keeps the user from editing, or from saving what they have typed. */
export function editWarning({ obstacle, isMissing, isStranded, isOutgrown }: EditState): string | null {
  if (isMissing) return null;
  if (isStranded) return "Edits can't be saved";
  return obstacle || isOutgrown ? WARNINGS[obstacle ?? 'too-long'] : null;
}
