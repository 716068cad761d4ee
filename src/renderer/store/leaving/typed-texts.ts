import { z } from '@vorn/gateway-api/z';
import type { StoreApi } from 'zustand/vanilla';
import type { AppState, GetAppState, SetAppState } from '../app-state';
import { selectUnsentMessages } from '../composer/unsent-messages';
import { composerAtHand, composerWith, writtenIn } from '../composer/written';
import { onDrafts, unsavedDrafts, updateDraft } from '../files/drafts';
import { onEdits, resumeEdits, unsavedEdits } from '../files/editing/editor-sessions';
import { logHttpError } from '../gateway/log-http-error';
import { hasComposer } from '../navigation/go-to-written';

// A page can end without being asked: it crashes, or the system ends the whole application at once. The main process
// keeps what is typed here until then.

const text = z.string();

const typedTexts = z.object({
  /** Whose they are. */
  scope: text,
  fields: z.record(
    text,
    z.object({
      text,
      known: z.array(text),
      state: z.enum(['due', 'saving', 'declined', 'failed', 'draft']),
    }),
  ),
  messages: z.array(z.object({ slot: text, text })),
  drafts: z.record(text, z.object({ name: text, text })),
  files: z.array(z.object({ deviceId: text, path: text, versions: z.array(text), text })),
});

/** The fields of the store from which they come. */
const SOURCES = [
  'sidebarScopeKey',
  'unsavedTexts',
  'inputDrafts',
  'heldMessagesBySlot',
  'leavingEdits',
  'editByThread',
] as const satisfies (keyof AppState)[];

/** Long texts are told less often, since each letter sends the whole text. */
const MS_PER_LETTER = 0.001;

/** Tells the main process at each change what is typed in this window and not saved. */
export function keepTypedTexts(store: StoreApi<AppState>) {
  let told = '';
  let restsUntil = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tell = () => {
    timer = undefined;
    const typed = typedIn(store.getState());
    if (typed === told) return;
    told = typed;
    restsUntil = performance.now() + typed.length * MS_PER_LETTER;
    desktopBridge.keepTyped(typed);
  };
  const tellSoon = () => {
    const rest = restsUntil - performance.now();
    if (rest <= 0 && timer === undefined) tell();
    else timer ??= setTimeout(tell, rest);
  };
  store.subscribe((state, before) => {
    if (SOURCES.some((field) => state[field] !== before[field])) tellSoon();
  });
  onDrafts(tellSoon);
  onEdits(tellSoon);
}

function typedIn(app: AppState): string {
  const { sidebarScopeKey: scope, unsavedTexts: fields } = app;
  const messages = selectUnsentMessages(app).flatMap(({ slot, text, isOnItsWay }) =>
    text && !isOnItsWay && hasComposer(slot) ? { slot, text } : [],
  );
  const drafts = Object.fromEntries(unsavedDrafts());
  const typed = { fields, messages, drafts, files: unsavedEdits() };
  const isEmpty = Object.values(typed).every((texts) => Object.keys(texts).length === 0);
  return scope === null || isEmpty ? '' : JSON.stringify({ scope, ...typed });
}

/** What such pages have left. */
let left: readonly string[] = [];

export async function fetchTyped() {
  try {
    left = [...left, ...(await desktopBridge.takeTyped())];
  } catch (error) {
    logHttpError('fetchTyped', error);
  }
}

/** Brings back what the user has typed there. Call this after `fetchTyped`, and before the tabs are restored. */
export function bringBackTyped(set: SetAppState, get: GetAppState) {
  const texts = left;
  left = [];
  for (const one of texts) {
    const { data: typed } = typedTexts.safeParse(JSON.parse(one));
    if (!typed || typed.scope !== get().sidebarScopeKey) continue;
    const fields = Object.entries(typed.fields).map(([place, unsaved]) => [
      place,
      { ...unsaved, state: unsaved.state === 'draft' ? 'draft' : 'failed' },
    ]);
    set(({ unsavedTexts }) => ({ unsavedTexts: { ...Object.fromEntries(fields), ...unsavedTexts } }));
    for (const { slot, text } of typed.messages) {
      const key = composerAtHand(get(), slot);
      set((state) => composerWith(state, key, [writtenIn(state, key), { text, files: [] }]));
    }
    for (const [id, draft] of Object.entries(typed.drafts)) updateDraft(id, draft);
    for (const file of typed.files) resumeEdits(file);
  }
}
