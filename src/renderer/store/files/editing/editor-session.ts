import { applyChanges, type Changes, composeChanges, mergeChanges } from '@vorn/client-core/text/changes';
import { commonHead, commonTail } from '@vorn/client-core/text/common-ends';
import { diffTexts, inWholeWords, withoutUnchanged, wordsApart } from '@vorn/client-core/text/diff-texts';
import { formOf, inForm, plainTextOf, type TextForm } from '@vorn/client-core/text/text-form';
import { nextTask } from '@vorn/gateway-api/next-task';
import type { FsReadResult } from '@vorn/toolbox-protocol/operations/fs-read';
import type { FsWriteResult } from '@vorn/toolbox-protocol/operations/fs-write';
import { READ_WINDOW_LINES } from '../outcomes';
import { deviceFailure } from '../providers/device-answers';
import { editObstacle } from './edit-obstacle';
import { type EditSelection, type TextSelection, UndoHistory } from './undo-history';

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
  /** Called when it changes whether there are unsaved changes, and whether they are in conflict. */
  onFlags: (unsaved: boolean, conflicted: boolean) => void;
  /** Called when a save fails that the user has asked for. */
  onSaveFailed: (error: unknown) => void;
}

/** A text that the disk holds, or may hold. */
interface Version {
  text: string;
  /** What has been typed since. */
  typed: Changes;
}

/** A text that was read from the disk. */
interface News {
  text: string;
  form: TextForm;
  /** The version that others have changed into this text, and how. */
  version: Version;
  outside: Changes;
}

const SAVE_DEBOUNCE_MS = 800;
const SAVE_MAX_ATTEMPTS = 5;
/** A save that takes longer counts as failed until it is done. */
const SLOW_SAVE_MS = 5000;
const RETRY_MIN_MS = 2000;
const RETRY_MAX_MS = 15_000;
const CLOSE_RETRIES = 5;
/** How many writes without an answer are remembered. The disk may have the text of any of them. */
const MOST_UNANSWERED = 5;

/**
 * The text of one file while it is edited, shared by all views that show it. The user and others may write at the same
 * time: changes on the disk are merged with what was typed.
 */
export class EditorSession {
  private buffer: string;
  private disk: Version;
  private token: string | null = null;
  private form: TextForm;
  /** Whether the text on the disk can be edited and saved back. */
  private isDiskEditable: boolean;
  /** Whether what was typed can't be merged with the file on the disk. */
  private isUnmergeable = false;
  private isMissing = false;
  /** The user has seen that the file is gone, and wants it back. */
  private mayRestore = false;
  /** The user has seen the conflict, and wants to overwrite the text of the others. */
  private mayOverwrite = false;
  private isConflicted = false;
  /** It isn't known what the disk has. The file must be read before it is written. */
  private isInDoubt = true;
  private unanswered: Version[] = [];

  private autoSave: boolean;
  /** Whether this session has written the file, so that what was read of it before is out of date. */
  hasWritten = false;
  private isSaving = false;
  private hasFailed = false;
  /** The last error of the device. */
  private error: unknown = null;
  private retryDelayMs = 0;
  private timer: ReturnType<typeof setTimeout> | null = null;
  /** After closing, how often a save may still fail. */
  private closeRetries: number | null = null;
  private hasEnded = false;

  /** How others have just changed the text. Known only while listeners are told, since it would keep the old text. */
  private outside: { before: string; changes: Changes } | null = null;

  private readonly history = new UndoHistory();
  private readonly listeners = new Set<() => void>();
  private snapshot: EditorSnapshot;
  private reported = { unsaved: false, conflicted: false };

  /**
   * Reads and writes take turns: a read that began before a write and was answered after it would bring the old text
   * back.
   */
  private turn: Promise<unknown> = Promise.resolve();
  private nextRead: Promise<boolean> | null = null;
  private nextSave: Promise<boolean> | null = null;

  constructor(private readonly options: SessionOptions) {
    const { seedText, autoSave } = options;
    this.autoSave = autoSave;
    this.form = formOf(seedText);
    this.isDiskEditable = isEditable(seedText);
    this.buffer = plainTextOf(seedText);
    this.disk = { text: this.buffer, typed: [] };
    this.snapshot = this.describe();
  }

  /** Calls the listener at every change. Returns a function that removes it. */
  subscribe = (listener: () => void): (() => void) => {
    const own = () => listener();
    this.listeners.add(own);
    return () => this.listeners.delete(own);
  };

  /** Returns the same record until something changes. */
  getSnapshot = (): EditorSnapshot => this.snapshot;

  /** Returns how others have just changed this text into the present one, or null. Ask when the session tells of a change. */
  changesOf(before: string): Changes | null {
    return this.outside?.before === before ? this.outside.changes : null;
  }

  /** `text` is the whole new text. */
  edit(text: string, selection: EditSelection | null = null) {
    if (!this.mayEdit() || text === this.buffer) return;
    const changes = typedChanges(this.buffer, text, selection);
    this.history.record(changes, this.buffer, selection);
    this.type(changes, text);
  }

  /** Returns what to select. */
  undo = (): TextSelection | null => this.stepInHistory('undo');
  redo = (): TextSelection | null => this.stepInHistory('redo');

  setAutoSave(autoSave: boolean) {
    if (autoSave === this.autoSave) return;
    this.autoSave = autoSave;
    if (autoSave) this.saveLater();
    else this.stopTimer();
    this.commit();
  }

  /** Reads the file, and joins what others have written with what was typed. False: it could not be read. */
  sync(): Promise<boolean> {
    this.nextRead ??= this.takeTurn(() => {
      this.nextRead = null;
      return this.read();
    });
    return this.nextRead;
  }

  /**
   * Saves because the user has asked for it, even if the file is gone. Tells them if that fails. Doesn't save if the
   * file turns out to be `conflicted` only now, since the user must be asked first.
   */
  async flush(): Promise<void> {
    this.mayRestore = this.isMissing;
    this.mayOverwrite = this.isConflicted;
    if (!(await this.saveNow()) && this.hasFailed) this.options.onSaveFailed(this.error);
  }

  /** Returns false if the disk doesn't have what was typed. */
  private saveNow(): Promise<boolean> {
    this.stopTimer();
    this.nextSave ??= this.takeTurn(() => {
      this.nextSave = null;
      return this.save();
    });
    return this.nextSave;
  }

  /**
   * Neither reads nor writes until the promise settles, which must not reject. Resolves once that has begun. The file may
   * be gone afterwards, and a write would make a new one, so it is read first.
   */
  restUntil(settled: Promise<unknown>): Promise<void> {
    return new Promise((begun) => {
      void this.takeTurn(() => {
        begun();
        this.isInDoubt = true;
        return settled.then(() => true);
      });
    });
  }

  /** Call this when the file was found to be gone outside of this session. */
  fileMissing() {
    if (this.isMissing || this.closeRetries !== null) return;
    this.isMissing = true;
    this.isUnmergeable = false;
    this.stopTimer();
    this.commit();
  }

  /** Whether something is being saved, or will be saved automatically. */
  get isSavePending(): boolean {
    return !this.hasEnded && (this.isSaving || this.nextSave !== null || this.isAutoSaving);
  }

  /** Whether something will be saved soon: a save is pending, and the last one has not failed. */
  get isSaveExpected(): boolean {
    return this.isSavePending && !this.hasFailed;
  }

  /** Completes all pending saves. Returns false as soon as one fails. */
  async finishSaving(): Promise<boolean> {
    while (this.isSavePending) {
      const isSaved = await (this.isAutoSaving ? this.saveNow() : this.turn);
      if (!isSaved) return false;
    }
    return true;
  }

  /** Call this when no view needs the session any more. What was typed is still saved with autosave, or else dropped. */
  async close(): Promise<void> {
    if (this.closeRetries !== null) return;
    this.report(false, false);
    this.closeRetries = CLOSE_RETRIES;
    while (!(await this.finishSaving()) && this.closeRetries) {
      this.closeRetries -= 1;
      await new Promise((resolve) => setTimeout(resolve, this.retryDelayMs));
    }
    if (this.closeRetries !== null) this.end();
  }

  /** Call this when a view needs the session again before everything was saved. */
  reopen() {
    this.closeRetries = null;
    this.saveLater();
    this.commit();
  }

  /** Ends the session: nothing more is sent, and late answers are ignored. */
  end() {
    this.hasEnded = true;
    this.stopTimer();
  }

  private get isDirty() {
    return this.buffer !== this.disk.text;
  }

  private get isAutoSaving() {
    return this.autoSave && this.isDirty && !this.isMissing && !this.isUnmergeable;
  }

  private mayEdit() {
    return this.snapshot.editable && !(this.isMissing && this.autoSave) && !this.hasEnded;
  }

  private stepInHistory(direction: 'undo' | 'redo'): TextSelection | null {
    const step = this.mayEdit() ? this.history[direction](this.buffer) : null;
    if (!step) return null;
    this.type(step.changes, applyChanges(this.buffer, step.changes));
    return step.selection;
  }

  private type(changes: Changes, text: string) {
    for (const version of [this.disk, ...this.unanswered]) version.typed = composeChanges(version.typed, changes);
    this.buffer = text;
    this.outside = null;
    this.saveLater();
    this.commit();
  }

  private saveLater(delayMs = SAVE_DEBOUNCE_MS) {
    this.stopTimer();
    if (!this.isAutoSaving || this.closeRetries !== null || this.hasEnded) return;
    this.timer = setTimeout(() => void this.saveNow(), delayMs);
  }

  private stopTimer() {
    if (this.timer !== null) clearTimeout(this.timer);
    this.timer = null;
  }

  private takeTurn(act: () => Promise<boolean>): Promise<boolean> {
    const turn = this.turn.then(act, act);
    this.turn = turn;
    return turn;
  }

  private async save(): Promise<boolean> {
    const { mayRestore, mayOverwrite } = this;
    this.mayRestore = false;
    this.mayOverwrite = false;
    const mustAsk = () => this.isConflicted && !mayOverwrite && !this.autoSave;
    if (this.hasEnded || this.isUnmergeable || (this.isMissing && !mayRestore) || mustAsk()) return false;
    if (!this.isDirty && !this.isMissing) return true;
    this.isSaving = true;
    this.commit();
    const late = setTimeout(() => {
      this.hasFailed = true;
      this.commit();
    }, SLOW_SAVE_MS);
    this.error = null;
    const isSaved = await this.write(mayRestore, mustAsk).catch((error) => this.fail(error));
    clearTimeout(late);
    this.isSaving = false;
    this.hasFailed = !isSaved && !mustAsk();
    this.retryDelayMs = isSaved ? 0 : Math.min(Math.max(2 * this.retryDelayMs, RETRY_MIN_MS), RETRY_MAX_MS);
    this.saveLater(isSaved ? undefined : this.retryDelayMs);
    this.commit();
    return isSaved;
  }

  private async write(mayRestore: boolean, mustAsk: () => boolean): Promise<boolean> {
    for (let attempt = 0; attempt < SAVE_MAX_ATTEMPTS; attempt++) {
      if (this.isInDoubt && !(await this.read())) return false;
      if (this.hasEnded || this.isUnmergeable || (this.isMissing && !mayRestore) || mustAsk()) return false;
      if (!this.isDirty && !this.isMissing) return true;
      const sent: Version = { text: this.buffer, typed: [] };
      const content = inForm(sent.text, this.form);
      this.unanswered = [...this.unanswered, sent].slice(-MOST_UNANSWERED);
      this.isInDoubt = true;
      const result = await this.options.file.write(content, this.token);
      if (this.hasEnded) return false;
      if (result.variant === 'written') {
        this.isInDoubt = false;
        this.token = result.readToken;
        this.disk = sent;
        this.unanswered = [];
        this.isDiskEditable = isEditable(content);
        this.isMissing = false;
        this.isConflicted = false;
        this.hasWritten = true;
        return true;
      }
      this.unanswered = this.unanswered.filter((version) => version !== sent);
    }
    return false;
  }

  private async read(): Promise<boolean> {
    if (this.hasEnded) return false;
    try {
      const result = await this.options.file.read(this.token);
      const news = result.variant === 'text' ? this.compare(result.content) : null;
      await nextTask(); // long texts would hold the page if they were compared and drawn in one task
      if (this.hasEnded) return false;
      this.take(result, news);
    } catch (error) {
      return this.fail(error);
    }
    this.isInDoubt = false;
    // The device or the file may be back after a failure, so the save is repeated.
    if (!this.isSaving && (this.hasFailed || this.timer === null)) this.saveLater();
    this.commit();
    return true;
  }

  private fail(error: unknown): false {
    deviceFailure(error);
    this.error = error;
    return false;
  }

  private take(result: FsReadResult, news: News | null) {
    this.isMissing = result.variant === 'not_found';
    this.isUnmergeable = false;
    if (result.variant === 'not_found' || result.variant === 'unchanged') return;
    const isText = result.variant === 'text' && result.readToken !== null;
    const isWhole = isText && editObstacle(result) === null;
    if (!isWhole && this.isDirty && news?.text !== this.buffer) {
      this.isUnmergeable = true;
      return;
    }
    this.isDiskEditable = isWhole;
    this.token = result.variant === 'not_a_file' ? null : result.readToken;
    if (news) this.join(news);
  }

  private compare(content: string): News {
    const text = plainTextOf(content);
    const version = this.versionBehind(text);
    return { text, form: formOf(content), version, outside: diffTexts(version.text, text) };
  }

  private join({ text, form, version, outside }: News) {
    this.form = form;
    const typed = inWholeWords(withoutUnchanged(version.typed, version.text), version.text);
    const merged = mergeChanges(typed, outside, () => version.text);
    this.history.follow(merged.loser, this.buffer);
    this.outside = { before: this.buffer, changes: merged.loser };
    this.buffer = applyChanges(this.buffer, merged.loser);
    this.disk = { text, typed: merged.winner };
    this.unanswered = [];
    this.isConflicted ||= merged.isConflicted;
    this.saveLater();
  }

  /**
   * Returns the version on which the text on the disk is based. That may be a write whose answer was lost: the one that
   * has the most words in common with the text.
   */
  private versionBehind(text: string): Version {
    if (this.unanswered.length === 0) return this.disk;
    let best = this.disk;
    let least = wordsApart(best.text, text);
    for (const sent of this.unanswered) {
      const apart = wordsApart(sent.text, text);
      if (apart >= least) continue;
      best = sent;
      least = apart;
    }
    return best;
  }

  private commit() {
    if (!this.isDirty) this.isConflicted = this.isUnmergeable = this.hasFailed = false;
    const next = this.describe();
    const isSame = Object.entries(next).every(
      ([field, value]) => this.snapshot[field as keyof EditorSnapshot] === value,
    );
    if (!isSame) this.snapshot = next;
    const unsaved = this.isDirty && (!this.autoSave || this.isMissing || this.isUnmergeable || this.hasFailed);
    if (this.closeRetries === null && !this.hasEnded) this.report(unsaved, unsaved && this.isConflicted);
    if (!isSame) for (const listener of [...this.listeners]) listener();
    this.outside = null;
  }

  private describe(): EditorSnapshot {
    return {
      buffer: this.buffer,
      saveState: this.isSaving ? 'saving' : this.isDirty ? 'dirty' : 'synced',
      // What was typed during a save must still be saved, even if the text is now too long to be edited.
      editable: !this.isUnmergeable && (this.isDiskEditable || this.isDirty),
      conflicted: this.isConflicted,
      missing: this.isMissing,
      stranded: this.isUnmergeable,
    };
  }

  private report(unsaved: boolean, conflicted: boolean) {
    if (unsaved === this.reported.unsaved && conflicted === this.reported.conflicted) return;
    this.reported = { unsaved, conflicted };
    this.options.onFlags(unsaved, conflicted);
  }
}

/** Whether a file with this text can be edited. */
export function isEditable(content: string): boolean {
  const whole = { content, nextByteOffset: null, byteCappedAt: null, lineTruncated: false };
  return countLines(content) <= READ_WINDOW_LINES && editObstacle(whole) === null;
}

/** Counts lines like devices do: a line feed at the end begins no further line. */
function countLines(text: string): number {
  let lines = text.endsWith('\n') ? 0 : 1;
  for (let at = text.indexOf('\n'); at >= 0; at = text.indexOf('\n', at + 1)) lines += 1;
  return lines;
}

/** The selection tells which of several equal letters came or went. */
function typedChanges(before: string, after: string, selection: EditSelection | null): Changes {
  const cursor = selection ? Math.min(selection.before.start, selection.after.start) : Infinity;
  const start = Math.min(commonHead(before, after), cursor);
  const end = commonTail(before, after, start);
  return [{ from: start, to: before.length - end, text: after.slice(start, after.length - end) }];
}
