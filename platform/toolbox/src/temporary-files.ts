import { randomUUID } from 'node:crypto';
import { mkdirSync, readdirSync } from 'node:fs';
import { lstat, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { homedir, hostname } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { onDisk } from './paths';
import { nullIfMissing } from './system-errors';

/** A record of a draft, in a file named by the draft's id. All toolboxes of a user keep them in one folder. */
interface Note {
  draft: string;
  host: string;
  pid: number;
}

/** How long the note of a missing draft is kept. The draft may be on a disk that will be connected again. */
const LONGEST_ABSENCE_MS = 30 * 24 * 60 * 60 * 1000;

/** The folder for notes; null if this toolbox changes no files. */
let notes: string | null = null;

/** Keeps notes of drafts from now on. Removes drafts of toolboxes that were killed. */
export async function keepDraftNotes(log: (line: string) => void): Promise<void> {
  const folder = join(process.env.XDG_STATE_HOME || join(homedir(), '.local/state'), 'vorn-toolbox/drafts');
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const left = readdirSync(folder); // listed before this toolbox writes a note itself
  notes = folder;
  for (const id of left) {
    // One after the other, so that a disk that doesn't answer blocks only one.
    await clear(join(folder, id)).catch((error) => log(`a draft could not be removed: ${error}`));
  }
}

/**
 * Gives the task a path beside `path`, where it can prepare a file before moving it to `path`. Whatever is left there
 * is removed afterwards, or at the next start if the toolbox is killed.
 */
export async function withDraft<Result>(path: string, task: (draft: string) => Promise<Result>): Promise<Result> {
  const id = randomUUID();
  const draft = join(dirname(path), draftName(id));
  const note = notes && join(notes, id);
  if (note) {
    const text: Note = { draft, host: hostname(), pid: process.pid };
    await writeFile(note, JSON.stringify(text)).catch(() => {}); // the file can be saved without a note
  }
  try {
    return await task(draft);
  } finally {
    await rm(onDisk(draft), { recursive: true, force: true });
    if (note) await rm(note, { force: true }).catch(() => {}); // removed at the next start
  }
}

const draftName = (id: string) => `.vorn-${id}.tmp`;

async function clear(path: string): Promise<void> {
  const note = await readNote(path);
  if (!note || note.host !== hostname() || isAtWork(note.pid)) return;
  const found = await lstat(onDisk(note.draft)).catch(nullIfMissing);
  if (found) await rm(onDisk(note.draft), { recursive: true });
  if (found || Date.now() - (await stat(path)).mtimeMs > LONGEST_ABSENCE_MS) await rm(path, { force: true });
}

/** Returns null if the note names no draft. Such a file was not made by the toolbox, and stays. */
async function readNote(path: string): Promise<Note | null> {
  const text = await readFile(path, 'utf8').catch(nullIfMissing);
  try {
    const note: Note = JSON.parse(text ?? '');
    return basename(note.draft) === draftName(basename(path)) ? note : null;
  } catch {
    return null;
  }
}

function isAtWork(pid: number): boolean {
  if (pid === process.pid) return false; // the number belonged to an earlier process
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'; // the process belongs to another user
  }
}
