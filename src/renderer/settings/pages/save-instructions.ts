import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { saveProjectText } from '../../store/unsaved-texts/save-project-text';
import { ACCOUNT } from '../../store/unsaved-texts/text-place';

const INSTRUCTIONS_MAX_CHARS = 10_000;
/** The id of the toast that tells of a text that is too long. */
const OVER_CAP = 'instructions:over-cap';

/** Returns what to say of a text that is too long; null for any other. An emoji counts as one character. */
export function instructionsOverCapMessage(text: string): string | null {
  if (text.length <= INSTRUCTIONS_MAX_CHARS) return null;
  let count = 0;
  for (const _ of text) count++;
  if (count <= INSTRUCTIONS_MAX_CHARS) return null;
  const [limit, current] = [INSTRUCTIONS_MAX_CHARS, count].map((number) => number.toLocaleString());
  return `They're over the ${limit}-character limit (currently ${current}). Trim the text to save.`;
}

/** Resolves to whether the instructions were saved. Returns null if their project no longer exists. */
export function saveInstructions(scope: string, text: string, known: readonly string[]): Promise<boolean> | null {
  const { upsertToast, removeToast } = useStore.getState();
  const description = instructionsOverCapMessage(text);
  if (description !== null) {
    const isKnown = known.at(-1) === text; // this text is tried again after each outage
    if (!isKnown) upsertToast({ id: OVER_CAP, type: 'error', title: 'Instructions not saved', description });
    return Promise.resolve(false);
  }
  removeToast(OVER_CAP);
  if (scope !== ACCOUNT) return saveProjectText(scope, 'instructions', text, known);
  return vornStore()
    .getState()
    .setGlobalInstructions(text.trim() ? text : null, known);
}
