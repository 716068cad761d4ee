import { useStore } from '../../store/app-store';
import { saveProject } from '../../store/save-project';
import { vornStore } from '../../store/session/running-session';
import { joinTexts } from '../../store/unsaved-texts/join-texts';
import type { UnsavedText } from '../../store/unsaved-texts/unsaved-texts-slice';

/** The scope of instructions for the whole account. Any other scope is a project's id. */
export const USER_SCOPE = 'user';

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
export function saveInstructions(scope: string, text: string, unsaved: UnsavedText): Promise<boolean> | null {
  const { upsertToast, removeToast } = useStore.getState();
  const description = instructionsOverCapMessage(text);
  if (description !== null) {
    const isKnown = unsaved.sent.at(-1) === text; // this text is tried again after each outage
    if (!isKnown) upsertToast({ id: OVER_CAP, type: 'error', title: 'Instructions not saved', description });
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
