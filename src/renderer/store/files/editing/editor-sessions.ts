import { abortError } from '@vorn/gateway-api/abort';
import { fsRead, fsWrite } from '@vorn/toolbox-protocol/files';
import { useCallback, useSyncExternalStore } from 'react';
import { createStore } from 'zustand/vanilla';
import { boundAppStore } from '../../bound-app-store';
import { currentRuntime } from '../../session/running-session';
import { fileStore } from '../file-store';
import { READ_WINDOW_LINES } from '../outcomes';
import { type FileRef, fileRef, isBelow, refKey } from '../resource-ref';
import { saveFailureCopy } from '../save-failure';
import { type EditedFile, EditorSession, type EditorSnapshot } from './editor-session';

interface OpenSession {
  key: string;
  deviceId: string;
  path: string;
  session: EditorSession;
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
  const session = new EditorSession({
    file: fileOnDevice(deviceId, path),
    seedText,
    autoSave,
    onFlags(unsaved, conflicted) {
      const app = boundAppStore().getState();
      app.setFileUnsaved(key, unsaved);
      app.setFileConflicted(key, conflicted);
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
  const opened: OpenSession = { key, deviceId, path, session };
  session.subscribe(() => {
    lookForSaves();
    if (sessions.get(key) === opened) notify(key);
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
  const { deviceId, path, session } = open;
  if (session.isSavePending) closing.add(open);
  void session.close().then(() => {
    if (sessions.get(key) === open) return; // a view needed it again
    closing.delete(open);
    lookForSaves();
    if (session.hasWritten) fileStore().invalidate(fileRef(deviceId, path));
  });
  notify(key);
}

/** Returns the files whose text has not reached the disk yet. */
export const unsavedFiles = (): Pick<OpenSession, 'deviceId' | 'path'>[] =>
  [...sessions.values(), ...closing].filter(({ session }) => session.getSnapshot().saveState !== 'synced');

/** Completes all pending saves, or only those in one file or folder. Returns null when there are none. */
export function finishSaving(place?: FileRef): Promise<unknown> | null {
  const isThere = ({ deviceId, path }: OpenSession) => {
    const ref = fileRef(deviceId, path);
    return !place || refKey(ref) === refKey(place) || isBelow(place, ref);
  };
  const pending = [...sessions.values(), ...closing].filter((one) => one.session.isSavePending && isThere(one));
  if (pending.length === 0 || !currentRuntime()) return null;
  return Promise.all(pending.map(({ session }) => session.finishSaving()));
}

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

function fileOnDevice(deviceId: string, path: string): EditedFile {
  // A session outlives a sign-in that has run out, and waits for the same person.
  const whileSignedIn = <Result>(act: () => Promise<Result>): Promise<Result> =>
    currentRuntime() ? act() : Promise.reject(abortError());
  return {
    read: (known) =>
      whileSignedIn(() => fsRead(deviceId, { path, maxLines: READ_WINDOW_LINES, knownReadToken: known ?? undefined })),
    write: (content, expected) =>
      whileSignedIn(() => fsWrite(deviceId, { path, content, expectedReadToken: expected ?? undefined })),
  };
}
