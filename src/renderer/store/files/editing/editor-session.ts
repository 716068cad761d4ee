import { areSame } from '@vorn/client-core/store/are-same';
import type { FsReadResult } from '@vorn/toolbox-protocol/operations/fs-read';
import type { FsWriteResult } from '@vorn/toolbox-protocol/operations/fs-write';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { deviceFailure } from '../providers/device-answers';
import { EditedText } from './edited-text';
import type { EditSelection, TextSelection } from './undo-history';

/** What views show of an open file. */
export interface EditorSnapshot {
  /** The text, with only a line feed at the end of each line. */
  buffer: string;
  /** Whether the disk has the same text. */
  saveState: 'synced' | 'dirty' | 'saving';
  /** Whether the text can be edited. With autosave, a `missing` file can't be edited either way. */
  editable: boolean;
  /** Text of somebody else was left out in favour of the user's. The next save will overwrite it. */
  conflicted: boolean;
  /** The file is gone from the disk. */
  missing: boolean;
  /** The file has changed into something with which the user's text can't be merged. */
  stranded: boolean;
}

/** Reads and writes the file on its device. */
export interface EditedFile {
  /** `known` is the read token of the text that need not be sent again. */
  read(known: string | null): Promise<FsReadResult>;
  /** `expected` is the read token of the text that this one replaces. */
  write(content: string, expected: string | null): Promise<FsWriteResult>;
}

interface SessionOptions {
  file: EditedFile;
  seedText: string;
  autoSave: boolean;
  /** Called at every change. Tells whether there are unsaved changes, and whether they are in conflict. */
  onFlags: (unsaved: boolean, conflicted: boolean) => void;
  /** Called when a save fails that the user has asked for. */
  onSaveFailed: (error: unknown) => void;
}

const SAVE_DEBOUNCE_MS = 800;
const SAVE_MAX_ATTEMPTS = 5;
/** A save that takes longer counts as failed until it is done. */
const SLOW_SAVE_MS = 5000;
const RETRY_MIN_MS = 2000;
const RETRY_MAX_MS = 15_000;
const CLOSE_RETRIES = 5;

/** One file while it is edited, shared by all views that show it. Reads the file, and saves what was typed. */
export class EditorSession {
  private readonly edited: EditedText;
  private readonly snapshot: StoreApi<EditorSnapshot>;
  private autoSave: boolean;
  /** Whether this session has written the file, so that what was read of it before is out of date. */
  hasWritten = false;
  private isSaving = false;
  private hasFailed = false;
  /** The last error of the device. */
  private error: unknown = null;
  private retryDelayMs = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** What the user saw when they asked for a save. They may want a file back that is gone, or overwrite others. */
  private seen: Partial<EditorSnapshot> = {};
  /** No view needs the session, which may still have something to save. */
  private isClosed = false;
  private hasEnded = false;

  /**
   * Reads and writes take turns: a read that began before a write and was answered after it would bring the old text
   * back.
   */
  private turn: Promise<unknown> = Promise.resolve();
  private readonly waiting: { read?: Promise<boolean>; save?: Promise<boolean> } = {};

  constructor(private readonly options: SessionOptions) {
    this.edited = new EditedText(options.seedText);
    this.autoSave = options.autoSave;
    this.snapshot = createStore(() => this.describe());
  }

  /** Calls the listener at every change. Returns a function that removes it. */
  subscribe = (listener: () => void): (() => void) => this.snapshot.subscribe(listener);

  /** Returns the same record until something changes. */
  getSnapshot = (): EditorSnapshot => this.snapshot.getState();

  /** `text` is the whole new text. */
  edit(text: string, selection: EditSelection | null = null) {
    if (!this.mayEdit || text === this.edited.text) return;
    this.edited.edit(text, selection);
    this.saveLater();
    this.commit();
  }

  /** Returns what to select. */
  undo = (): TextSelection | null => this.stepInHistory('undo');
  redo = (): TextSelection | null => this.stepInHistory('redo');

  setAutoSave(autoSave: boolean) {
    if (autoSave === this.autoSave) return;
    this.autoSave = autoSave;
    this.saveLater();
    this.commit();
  }

  /** Reads the file, and joins what others have written with what was typed. False: it could not be read. */
  sync = (): Promise<boolean> => this.inTurn('read');

  /**
   * Saves because the user has asked for it, even if the file is gone. Tells them if that fails. Doesn't save if the
   * file turns out to be `conflicted` only now, since the user must be asked first.
   */
  async flush(): Promise<void> {
    this.seen = this.getSnapshot();
    if (!(await this.inTurn('save')) && this.hasFailed) this.options.onSaveFailed(this.error);
  }

  /**
   * Neither reads nor writes until the promise settles, which must not reject. Resolves once that has begun. The file may
   * be gone afterwards, and a write would make a new one, so it is read first.
   */
  restUntil(settled: Promise<unknown>): Promise<void> {
    return new Promise((begun) => {
      void this.takeTurn(() => {
        begun();
        this.edited.isInDoubt = true;
        return settled.then(() => true);
      });
    });
  }

  /** Call this when the file was found to be gone outside of this session. */
  fileMissing() {
    if (this.edited.isMissing || this.isClosed) return;
    this.edited.take({ variant: 'not_found' });
    this.commit();
  }

  /** Whether something is being saved, or will be saved automatically. */
  get isSavePending(): boolean {
    return !this.hasEnded && (this.isSaving || this.waiting.save !== undefined || this.isAutoSaving);
  }

  /** Whether something will be saved soon: a save is pending, and the last one has not failed. */
  get isSaveExpected(): boolean {
    return this.isSavePending && !this.hasFailed;
  }

  /** Completes all pending saves. Returns false as soon as one fails. */
  async finishSaving(): Promise<boolean> {
    while (this.isSavePending) {
      const isSaved = await (this.isAutoSaving ? this.inTurn('save') : this.turn);
      if (!isSaved) return false;
    }
    return true;
  }

  /** Call this when no view needs the session any more. What was typed is still saved with autosave, or else dropped. */
  async close(): Promise<void> {
    if (this.isClosed) return;
    this.isClosed = true;
    this.options.onFlags(false, false);
    for (let retries = CLOSE_RETRIES; !(await this.finishSaving()) && this.isClosed && retries > 0; retries--)
      await new Promise((resolve) => setTimeout(resolve, this.retryDelayMs));
    if (this.isClosed) this.end();
  }

  /** Call this when a view needs the session again before everything was saved. */
  reopen() {
    this.isClosed = false;
    this.saveLater();
    this.commit();
  }

  /** Ends the session: nothing more is sent, and late answers are ignored. */
  end() {
    this.hasEnded = true;
    clearTimeout(this.timer);
  }

  private get isAutoSaving() {
    const { isDirty, isMissing, isUnmergeable } = this.edited;
    return this.autoSave && isDirty && !isMissing && !isUnmergeable;
  }

  private get mayEdit() {
    return this.edited.isEditable && !(this.edited.isMissing && this.autoSave) && !this.hasEnded;
  }

  private stepInHistory(direction: 'undo' | 'redo'): TextSelection | null {
    if (!this.mayEdit) return null;
    const selection = this.edited.stepInHistory(direction);
    this.saveLater();
    this.commit();
    return selection;
  }

  /** With autosave, saves after a while what there is to save then. */
  private saveLater(delayMs = SAVE_DEBOUNCE_MS) {
    clearTimeout(this.timer);
    const isNeeded = this.isAutoSaving && !this.isClosed && !this.hasEnded;
    this.timer = isNeeded ? setTimeout(() => void this.inTurn('save'), delayMs) : undefined;
  }

  /** Reads or saves after what is going on. Returns false if that fails. */
  private inTurn(act: 'read' | 'save'): Promise<boolean> {
    this.waiting[act] ??= this.takeTurn(() => {
      this.waiting[act] = undefined;
      return this[act]();
    });
    return this.waiting[act];
  }

  private takeTurn(act: () => Promise<boolean>): Promise<boolean> {
    const turn = this.turn.then(act, act);
    this.turn = turn;
    return turn;
  }

  private async save(): Promise<boolean> {
    const { edited, seen } = this;
    this.seen = {};
    clearTimeout(this.timer);
    this.timer = undefined;
    const mustAsk = () => edited.isConflicted && !seen.conflicted && !this.autoSave;
    const mayWrite = () =>
      !this.hasEnded && !edited.isUnmergeable && (!edited.isMissing || seen.missing === true) && !mustAsk();
    if (edited.isOnDisk || !mayWrite()) return edited.isOnDisk;
    this.isSaving = true;
    this.commit();
    const late = setTimeout(() => {
      this.hasFailed = true;
      this.commit();
    }, SLOW_SAVE_MS);
    this.error = null;
    const isSaved = await this.write(mayWrite).catch((error) => this.fail(error));
    clearTimeout(late);
    this.isSaving = false;
    this.hasFailed = !isSaved && !mustAsk();
    this.retryDelayMs = isSaved ? 0 : Math.min(Math.max(2 * this.retryDelayMs, RETRY_MIN_MS), RETRY_MAX_MS);
    this.saveLater(isSaved ? undefined : this.retryDelayMs);
    this.commit();
    return isSaved;
  }

  private async write(mayWrite: () => boolean): Promise<boolean> {
    const { edited } = this;
    for (let attempt = 0; attempt < SAVE_MAX_ATTEMPTS; attempt++) {
      if (edited.isInDoubt && !(await this.read())) return false;
      if (edited.isOnDisk || !mayWrite()) return edited.isOnDisk;
      const { content, answer } = edited.send();
      const result = await this.options.file.write(content, edited.token);
      if (this.hasEnded) return false;
      answer(result);
      if (result.variant === 'written') {
        this.hasWritten = true;
        return true;
      }
    }
    return false;
  }

  private async read(): Promise<boolean> {
    try {
      const result = this.hasEnded ? null : await this.options.file.read(this.edited.token);
      if (!result || this.hasEnded) return false;
      this.edited.take(result);
    } catch (error) {
      return this.fail(error);
    }
    // The device or the file may be back after a failure, so the save is repeated.
    if (!this.isSaving && (this.hasFailed || this.timer === undefined)) this.saveLater();
    this.commit();
    return true;
  }

  private fail(error: unknown): false {
    deviceFailure(error);
    this.error = error;
    return false;
  }

  private commit() {
    this.hasFailed &&= this.edited.isDirty;
    const next = this.describe();
    if (!areSame(Object.values(this.getSnapshot()), Object.values(next))) this.snapshot.setState(next, true);
    if (this.isClosed || this.hasEnded) return;
    const unsaved = this.edited.isDirty && (!this.isAutoSaving || this.hasFailed);
    this.options.onFlags(unsaved, unsaved && this.edited.isConflicted);
  }

  private describe(): EditorSnapshot {
    const { text, isDirty, isEditable, isConflicted, isMissing, isUnmergeable } = this.edited;
    return {
      buffer: text,
      saveState: this.isSaving ? 'saving' : isDirty ? 'dirty' : 'synced',
      editable: isEditable,
      conflicted: isConflicted,
      missing: isMissing,
      stranded: isUnmergeable,
    };
  }
}
