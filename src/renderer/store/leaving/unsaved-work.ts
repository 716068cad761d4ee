import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { threadDisplayTitle } from '@vorn/client-core/threads/thread-title';
import { scopeFromComposerKey } from '@vorn/gateway-api/composer-key';
import { basename, homeTilde, truncateMiddlePath } from '@vorn/gateway-api/paths';
import { deviceLabelFor } from '@vorn/toolbox-protocol/device-display';
import { boundAppStore } from '../bound-app-store';
import { selectUnsentAnswers, selectUnsentMessages, type UnsentMessage } from '../composer/unsent-messages';
import { deviceOrHere } from '../devices/this-machine';
import { unsavedDrafts } from '../files/drafts';
import { unsavedFiles } from '../files/editing/editor-sessions';
import { goToThread } from '../navigation/go-to-thread';
import { goToComposer, goToDraft, goToFile, hasComposer } from '../navigation/go-to-written';
import { HOME, type NavPage } from '../navigation/pages';
import { currentRuntime } from '../session/running-session';
import type { SessionState } from '../session/session-state';
import { isWindowLocked } from '../session/window-lock';
import { ACCOUNT, partsOfPlace, type TextKind, type TextPlace } from '../unsaved-texts/text-place';

/** Something that would be lost if the user left the window now. */
export interface UnsavedWork {
  /** The beginning of what was written, or the name of a file. Empty if there are no words. */
  text: string;
  /** What it is, and where it belongs. */
  place: string;
  /** Null if there is nowhere to go. */
  show: (() => void) | null;
}

/** Writers know their texts by the beginning. */
const MOST_CHARS = 300;

const app = () => boundAppStore().getState();

/** Returns all that was written in this window, and that neither the gateway nor a disk has yet. */
export function unsavedWork(): UnsavedWork[] {
  const domain = currentRuntime()?.store.getState() ?? null;
  const work = [...files(domain), ...messages(domain), ...fields(domain), ...forms(), ...others()];
  // While nobody is signed in, it could be anybody who reads this. Reports are open to all.
  const isHidden = work.length > 0 && (domain === null || isWindowLocked());
  const shown = isHidden ? [{ text: '', place: 'Hidden until you are signed in', show: null }] : work;
  return [...shown, ...reports()].map((one) => ({
    ...one,
    text: one.text.slice(0, MOST_CHARS).replace(/\s+/g, ' ').trim(),
  }));
}

const files = (domain: SessionState | null): UnsavedWork[] => [
  ...unsavedFiles().map(({ deviceId, path }) => {
    const name = basename(path);
    const folder = truncateMiddlePath(homeTilde(path.slice(0, -name.length - 1))) || '/';
    const device = deviceOrHere(deviceId) && domain?.devices.find((one) => one.deviceId === deviceId);
    return {
      text: name,
      place: device ? `${folder} on ${deviceLabelFor(device)}` : folder,
      show: () => void goToFile(deviceId, path),
    };
  }),
  ...unsavedDrafts().map(([id, { name, text }]) => ({
    text: name.trim() || text,
    place: 'New file',
    show: () => void goToDraft(id),
  })),
];

function messages(domain: SessionState | null): UnsavedWork[] {
  const describe = (kind: string, { slot, threadId, text }: UnsentMessage): UnsavedWork => {
    const thread = threadId !== null && domain && findThreadById(domain, threadId);
    return {
      text,
      place: thread ? `${kind} in ${quotedTitle(domain, thread.id)}` : kind,
      show: () => void goToComposer(slot, threadId),
    };
  };
  const kindOf = ({ slot, isOnItsWay }: UnsentMessage) => {
    if (isOnItsWay) return 'Not sent yet';
    return scopeFromComposerKey(slot) === 'thread' ? 'Message' : 'Message for a new thread';
  };
  return [
    ...selectUnsentMessages(app()).flatMap((message) =>
      message.isOnItsWay || hasComposer(message.slot) ? describe(kindOf(message), message) : [],
    ),
    ...(domain ? selectUnsentAnswers(domain) : []).map((answer) => describe('Answer', answer)),
  ];
}

/** Texts of fields that save themselves, and of those that wait for their user. */
const fields = (domain: SessionState | null): UnsavedWork[] =>
  Object.entries(app().unsavedTexts).flatMap(([place, { text, state }]) => {
    const mayBeBlank = state !== 'draft' && state !== 'declined'; // somebody may have emptied the field
    if (!text.trim() && !mayBeBlank) return [];
    const { kind, id, part } = partsOfPlace(place as TextPlace);
    const field = FIELDS[kind](domain, id, part);
    return field ? { text, ...field } : [];
  });

function quotedTitle(domain: SessionState | null, threadId: string): string {
  const thread = domain && findThreadById(domain, threadId);
  return thread ? `“${threadDisplayTitle(thread)}”` : 'a thread';
}

type Field = Pick<UnsavedWork, 'place' | 'show'>;

const on = (page: NavPage) => () => app().openPage(page);

const inThread =
  (describe: (title: string) => string) =>
  (domain: SessionState | null, threadId: string): Field => ({
    place: describe(quotedTitle(domain, threadId)),
    show: () => void goToThread(threadId, app),
  });

const projectName = (domain: SessionState | null, projectId: string) =>
  domain?.projects.find(({ id }) => id === projectId)?.name ?? 'a project';

const ofProject =
  (name: string) =>
  (domain: SessionState | null, projectId: string): Field => ({
    place: `${name} of ${projectName(domain, projectId)}`,
    show: on({ type: 'projectSettings', projectId }),
  });

/** Null once a newer goal has taken its place. */
function inGoal(domain: SessionState | null, threadId: string, goalId: string): Field | null {
  const shown = domain?.goalByThread.get(threadId);
  return shown && shown.id !== goalId ? null : { place: 'Goal', show: () => void goToThread(threadId, app) };
}

const FIELDS: Record<TextKind, (domain: SessionState | null, id: string, part: string) => Field | null> = {
  projectName: ofProject('Name'),
  description: ofProject('Description'),
  instructions: (domain, scope) => ({
    place: scope === ACCOUNT ? 'Instructions' : `Instructions for ${projectName(domain, scope)}`,
    show: on({ type: 'settings', tab: 'agents' }),
  }),
  threadTitle: inThread((title) => `Title for ${title}`),
  comment: inThread((title) => `Comment in ${title}`),
  objective: inGoal,
  successConditions: inGoal,
  newTask: () => ({ place: 'New task', show: on(HOME) }),
  taskNote: () => ({ place: 'Note of a task', show: on(HOME) }),
  deviceName: () => ({ place: 'Name of a device', show: on({ type: 'settings', tab: 'devices' }) }),
  serverName: () => ({ place: 'Name of a new MCP server', show: on({ type: 'plugins' }) }),
  serverUrl: () => ({ place: 'URL of a new MCP server', show: on({ type: 'plugins' }) }),
};

// These dialogs keep what was written there while they are closed.

function forms(): UnsavedWork[] {
  const { newProjectDraft, setNewProjectOpen } = app();
  const text = newProjectDraft.name.trim() || newProjectDraft.description.trim();
  return text ? [{ text, place: 'New project', show: () => setNewProjectOpen(true) }] : [];
}

function reports(): UnsavedWork[] {
  const { bugReportDraft, openBugReportModal } = app();
  const text = bugReportDraft.note.trim();
  return text ? [{ text, place: 'Report of an issue', show: openBugReportModal }] : [];
}

const others = (): UnsavedWork[] =>
  [
    ...app().toasts.flatMap(({ holds }) => holds ?? []),
    ...(app().awaitedSaves.some(({ sent }) => !sent) ? ['Changes that are still being saved'] : []),
  ].map((place) => ({ text: '', place, show: null }));
