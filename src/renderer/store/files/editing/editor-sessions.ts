import { abortError } from '@vorn/gateway-api/abort';
import { fsRead, fsWrite } from '@vorn/toolbox-protocol/files';
import { useCallback, useSyncExternalStore } from 'react';
import { createStore } from 'zustand/vanilla';
import { boundAppStore } from '../../bound-app-store';
import { currentRuntime } from '../../session/running-session';
import { fileTabKey } from '../../side-panel/side-panel-slice';
import { fileStore } from '../file-store';
import { type FileRef, fileRef, type Move, pathAfter } from '../resource-ref';
import { saveFailureCopy } from '../save-failure';
import { READ_WINDOW_LINES } from './edit-obstacle';
import { type EditedFile, EditorSession, type EditorSnapshot } from './editor-session';

/** Where a session reads and writes. Key and path change when the file is moved. */
interface Place {
  key: string;
  readonly deviceId: string;
  path: string;
}

interface OpenSession extends Place {
  readonly session: EditorSession;
}

/** By the key of the file's tab. */
const sessions = new Map<string, OpenSession>();
/** Sessions that no view needs any more, but that still have something to save. */
const closing = new Set<OpenSession>();
const listeners = new Map<string, Set<() => void>>();
/** Whether something that was typed is on its way to the disk. */
const saveExpected = createStore<boolean>(() => false);

/** Calls the listener when that changes. Returns a function that removes it. */
export const onSaveExpected = saveExpected.subscribe;

/**
 * All views of a file share its session. `key` is that of the file's tab; `deviceId` is never null. A new session begins
 * with `seedText`, and reads the file before it saves.
 */
export function acquireSession(
  key: string,
  deviceId: string,
  path: string,
  seedText: string,
  autoSave: boolean,
): EditorSession {
  const open = sessions.get(key);
  if (open?.deviceId === deviceId) return open.session;
  if (open) closeSession(key);
  const left = [...closing].find((one) => one.key === key && one.deviceId === deviceId);
  if (left) {
    closing.delete(left);
    left.session.reopen();
    register(left);
    return left.session;
  }
  const place: Place = { key, deviceId, path };
  const session = new EditorSession({
    file: fileOnDevice(place),
    seedText,
    autoSave,
    onFlags(unsaved, conflicted) {
      const app = boundAppStore().getState();
      app.setFileUnsaved(place.key, unsaved);
      app.setFileConflicted(place.key, conflicted);
    },
    onSaveFailed: (error) =>
      boundAppStore()
        .getState()
        .addToast({ type: 'error', title: "Couldn't save the file.", description: saveFailureCopy(error) }),
  });
  if (!currentRuntime()) {
    session.end(); // the user has signed out, and must leave nothing to the next one
    return session;
  }
  const opened: OpenSession = Object.assign(place, { session });
  session.subscribe(() => {
    lookForSaves();
    if (sessions.get(place.key) === opened) notify(place.key);
  });
  register(opened);
  return session;
}

export const getSession = (key: string): EditorSession | null => sessions.get(key)?.session ?? null;

/** With autosave, what was typed is still saved; otherwise it is dropped. */
export function closeSession(key: string) {
  const open = sessions.get(key);
  if (!open) return;
  sessions.delete(key);
  const { session } = open;
  if (session.isSavePending) closing.add(open);
  void session.close().then(() => {
    if (sessions.get(open.key) === open) return; // a view needed it again
    closing.delete(open);
    lookForSaves();
    if (session.hasWritten) fileStore().invalidate(fileRef(open.deviceId, open.path));
  });
  notify(key);
}

/** Returns the files whose text has not reached the disk yet. */
export const unsavedFiles = (): Pick<OpenSession, 'deviceId' | 'path'>[] =>
  [...sessions.values(), ...closing].filter(({ session }) => session.getSnapshot().saveState !== 'synced');

/** Completes all pending saves, or only those in one file or folder. Returns null when there are none. */
export function finishSaving(place?: FileRef): Promise<unknown> | null {
  const pending = sessionsIn(place).filter(({ session }) => session.isSavePending);
  if (pending.length === 0 || !currentRuntime()) return null;
  return Promise.all(pending.map(({ session }) => session.finishSaving()));
}

/** Completes all pending saves in a file or folder, and makes later ones wait until `act` is done. */
export async function withoutSaves<Result>(place: FileRef, act: () => Promise<Result>): Promise<Result> {
  await finishSaving(place);
  let end = () => {};
  const done = new Promise<void>((resolve) => {
    end = resolve;
  });
  await Promise.all(sessionsIn(place).map(({ session }) => session.restUntil(done)));
  return act().finally(end);
}

/**
 * Lets what is typed in a file that was moved go on at its new path. Returns false if there is other text that nobody
 * has saved. Then all sessions stay where they are, and find their files gone.
 */
export function moveSessions(move: Move): boolean {
  const moving = sessionsIn(move.from).map((open) => {
    const path = pathAfter(move, fileRef(open.deviceId, open.path)) ?? open.path;
    return { open, path, key: fileTabKey(open.deviceId, path) };
  });
  const isTaken = (key: string) => (getSession(key)?.getSnapshot().saveState ?? 'synced') !== 'synced';
  if (moving.some(({ key }) => isTaken(key))) {
    for (const { open } of moving) open.session.fileMissing(); // or autosave would make a new file there
    return false;
  }
  const app = boundAppStore().getState();
  for (const { open, path, key } of moving) {
    const { key: before, session } = open;
    const isOpen = sessions.get(before) === open;
    if (isOpen) closeSession(key); // that of an earlier file of this name
    Object.assign(open, { key, path });
    if (!isOpen) continue;
    sessions.delete(before);
    register(open);
    notify(before);
    app.setFileUnsaved(key, Object.hasOwn(app.unsavedFileKeys, before));
    app.setFileConflicted(key, Object.hasOwn(app.conflictedFileKeys, before));
    app.setFileUnsaved(before, false);
    app.setFileConflicted(before, false);
    void session.sync(); // it may have found the old path empty
  }
  return true;
}

/** Returns the sessions of a file, or of all files in a folder. */
const sessionsIn = (place?: FileRef) =>
  [...sessions.values(), ...closing].filter(
    ({ deviceId, path }) => !place || pathAfter({ from: place, to: '' }, fileRef(deviceId, path)) !== null,
  );

/** Ends all sessions when the user signs out. Nothing more is sent for them. */
export function closeAllSessions() {
  const keys = [...sessions.keys()];
  for (const { session } of [...sessions.values(), ...closing]) session.end();
  sessions.clear();
  closing.clear();
  lookForSaves();
  for (const key of keys) notify(key);
}

/** Calls the listener when the file's session opens, closes or changes. Returns a function that removes it. */
export function followSession(key: string, listener: () => void): () => void {
  const own = () => listener();
  const ofKey = listeners.get(key) ?? new Set();
  listeners.set(key, ofKey.add(own));
  return () => {
    ofKey.delete(own);
    if (ofKey.size === 0 && listeners.get(key) === ofKey) listeners.delete(key);
  };
}

/** Whether a view follows the file's session, or waits for one to open. */
export const isSessionFollowed = (key: string) => listeners.has(key);

/** What the file's session shows, whoever has opened it. Null while there is none. */
export function useEditorSnapshot(key: string): EditorSnapshot | null {
  const subscribe = useCallback((onChange: () => void) => followSession(key, onChange), [key]);
  return useSyncExternalStore(subscribe, () => getSession(key)?.getSnapshot() ?? null);
}

function register(open: OpenSession) {
  sessions.set(open.key, open);
  notify(open.key);
}

function lookForSaves() {
  const all = [...sessions.values(), ...closing];
  saveExpected.setState(
    all.some(({ session }) => session.isSaveExpected),
    true,
  );
}

function notify(key: string) {
  for (const listener of [...(listeners.get(key) ?? [])]) listener();
}

function fileOnDevice(place: Place): EditedFile {
  // A session outlives a sign-in that has run out, and waits for the same person.
  const whileSignedIn = <Result>(act: () => Promise<Result>): Promise<Result> =>
    currentRuntime() ? act() : Promise.reject(abortError());
  return {
    read: (known) =>
      whileSignedIn(() =>
        fsRead(place.deviceId, { path: place.path, maxLines: READ_WINDOW_LINES, knownReadToken: known ?? undefined }),
      ),
    write: (content, expected) =>
      whileSignedIn(() =>
        fsWrite(place.deviceId, { path: place.path, content, expectedReadToken: expected ?? undefined }),
      ),
  };
}
