import { useStore } from '../../store/app-store';
import { saveProject } from '../../store/save-project';
import { vornStore } from '../../store/session/running-session';
import { joinTexts } from '../../store/unsaved-texts/join-texts';
import type { UnsavedText } from '../../store/unsaved-texts/unsaved-texts-slice';

/** The instructions of the whole account; any other scope is a project's id. */
export const USER_SCOPE = 'user';

const INSTRUCTIONS_MAX_CHARS = 10_000;
/** The toast that says so. */
const OVER_CAP = 'instructions:over-cap';

/** Null for a text that is short enough. An emoji counts as one character. */
export function instructionsOverCapMessage(text: string): string | null {
  if (text.length <= INSTRUCTIONS_MAX_CHARS) return null;
  let count = 0;
  for (const _ of text) count++;
  if (count <= INSTRUCTIONS_MAX_CHARS) return null;
  const [limit, current] = [INSTRUCTIONS_MAX_CHARS, count].map((number) => number.toLocaleString());
  return `They're over the ${limit}-character limit (currently ${current}). Trim the text to save.`;
}

/** Answers whether the service has them. Null: their project is gone. */
export function saveInstructions(scope: string, text: string, unsaved: UnsavedText): Promise<boolean> | null {
  const { upsertToast, removeToast } = useStore.getState();
  const description = instructionsOverCapMessage(text);
  if (description !== null) {
    upsertToast({ id: OVER_CAP, type: 'error', title: 'Instructions not saved', description });
    return Promise.resolve(false);
  }
  removeToast(OVER_CAP);
  const join = (stored: string | null | undefined) => {
    const joined = joinTexts(text, stored ?? '', unsaved);
    return joined.trim() ? joined : null;
  };
  if (scope === USER_SCOPE)
    return vornStore()
      .getState()
      .setGlobalInstructions(text.trim() ? text : null, join);
  return saveProject(scope, ({ instructions }) => ({ instructions: join(instructions) }));
}
