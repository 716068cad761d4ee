import { randomUUID } from 'node:crypto';
import { mkdirSync, readdirSync } from 'node:fs';
import { lstat, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { homedir, hostname } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { onDisk } from './paths';
import { nullIfMissing } from './system-errors';

/** Of a draft, in a file named by its id. Other toolboxes of the same user keep theirs in the same folder. */
interface Note {
  draft: string;
  host: string;
  pid: number;
}

/** A draft that isn't found may lie on a disk that comes back. */
const LONGEST_ABSENCE_MS = 30 * 24 * 60 * 60 * 1000;

/** Null for a toolbox that changes no files. */
let notes: string | null = null;

/** From now on drafts are noted. Those that are left of toolboxes that were killed are removed. */
export async function keepDraftNotes(log: (line: string) => void): Promise<void> {
  const folder = join(process.env.XDG_STATE_HOME || join(homedir(), '.local/state'), 'vorn-toolbox/drafts');
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const left = readdirSync(folder); // before there is a note of our own
  notes = folder;
  for (const id of left) {
    // one by one, as a disk that doesn't answer is not to hold up all else
    await clear(join(folder, id)).catch((error) => log(`a draft could not be removed: ${error}`));
  }
}

/**
 * Gives the task a path beside the given one, to make something ready that is then to have that. What still lies there
 * afterwards is removed, if need be at the next start.
 */
export async function withDraft<Result>(path: string, task: (draft: string) => Promise<Result>): Promise<Result> {
  const id = randomUUID();
  const draft = join(dirname(path), draftName(id));
  const note = notes && join(notes, id);
  if (note) {
    const text: Note = { draft, host: hostname(), pid: process.pid };
    await writeFile(note, JSON.stringify(text)).catch(() => {}); // no reason not to save
  }
  try {
    return await task(draft);
  } finally {
    await rm(onDisk(draft), { recursive: true, force: true });
    if (note) await rm(note, { force: true }).catch(() => {}); // the next start does it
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

/** Null for anything that names no draft: that is not ours to remove. */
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
  if (pid === process.pid) return false; // it was another's before
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'; // it runs as another user
  }
}
