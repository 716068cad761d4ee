import { commonHead, commonTail } from '@vorn/client-core/text/common-ends';
import { diffTexts, inWholeWords, lettersApart, withoutUnchanged } from '@vorn/client-core/text/diff-texts';
import { applyChanges, type Changes, composeChanges, mergeChanges } from '@vorn/client-core/text/text-changes';
import { formOf, inForm, plainTextOf, type TextForm } from '@vorn/client-core/text/text-form';
import type { FsReadResult } from '@vorn/toolbox-protocol/operations/fs-read';
import type { FsWriteResult } from '@vorn/toolbox-protocol/operations/fs-write';
import { editObstacle, isEditable } from './edit-obstacle';
import { type EditSelection, type TextSelection, UndoHistory } from './undo-history';

/** A text that the disk holds, or may hold. */
interface Version {
  text: string;
  /** What has been typed since. */
  typed: Changes;
}

/** How many writes without an answer are remembered. The disk may have the text of any of them. */
const MOST_UNANSWERED = 5;

/** The text of a file that the user changes here, and others on the disk. What both write is merged. */
export class EditedText {
  /** With only a line feed at the end of each line. */
  text: string;
  /** The read token of the text on the disk. */
  token: string | null = null;
  /** It isn't known what the disk has. The file must be read before it is written. */
  isInDoubt = true;
  isMissing = false;
  /** Whether what was typed can't be merged with the file on the disk. */
  isUnmergeable = false;
  /** Whether text of others was left out in favour of the user's. */
  isConflicted = false;
  /** Whether the text on the disk can be edited and saved back. */
  private isDiskEditable: boolean;
  private disk: Version;
  private unanswered: Version[] = [];
  private form: TextForm;
  private readonly history = new UndoHistory();

  constructor(content: string) {
    this.form = formOf(content);
    this.isDiskEditable = isEditable(content);
    this.text = plainTextOf(content);
    this.disk = { text: this.text, typed: [] };
  }

  /** Whether the disk has, or had, another text. */
  get isDirty(): boolean {
    return this.text !== this.disk.text;
  }

  get isOnDisk(): boolean {
    return !this.isDirty && !this.isMissing;
  }

  /** What was typed during a save must still be saved, even if the text is now too long to be edited. */
  get isEditable(): boolean {
    return !this.isUnmergeable && (this.isDiskEditable || this.isDirty);
  }

  /** `text` is the whole new text. */
  edit(text: string, selection: EditSelection | null = null) {
    const changes = typedChanges(this.text, text, selection);
    this.history.record(changes, this.text, selection);
    this.type(changes, text);
  }

  /** Returns what to select. */
  stepInHistory(direction: 'undo' | 'redo'): TextSelection | null {
    const step = this.history[direction](this.text);
    if (!step) return null;
    this.type(step.changes, applyChanges(this.text, step.changes));
    return step.selection;
  }

  /** Takes in what was read from the disk. */
  take(result: FsReadResult) {
    this.isInDoubt = false;
    this.isMissing = result.variant === 'not_found';
    this.isUnmergeable = false;
    if (result.variant === 'not_found' || result.variant === 'unchanged') return;
    const content = result.variant === 'text' ? result.content : null;
    const isWhole = result.variant === 'text' && result.readToken !== null && editObstacle(result) === null;
    if (!isWhole && this.isDirty && (content === null || plainTextOf(content) !== this.text)) {
      this.isUnmergeable = true;
      return;
    }
    this.isDiskEditable = isWhole;
    this.token = result.variant === 'not_a_file' ? null : result.readToken;
    if (content !== null) this.merge(content);
  }

  /** Returns what to write to the disk, and what takes in the answer. Without one, the disk may have either text. */
  send(): { content: string; answer(result: FsWriteResult): void } {
    const sent: Version = { text: this.text, typed: [] };
    const content = inForm(sent.text, this.form);
    this.unanswered = [...this.unanswered, sent].slice(-MOST_UNANSWERED);
    this.isInDoubt = true;
    const answer = (result: FsWriteResult) => {
      this.unanswered = this.unanswered.filter((version) => version !== sent);
      if (result.variant !== 'written') return;
      this.unanswered = [];
      this.disk = sent;
      this.token = result.readToken;
      this.isDiskEditable = isEditable(content);
      this.isInDoubt = this.isMissing = this.isConflicted = false;
    };
    return { content, answer };
  }

  private type(changes: Changes, text: string) {
    for (const version of [this.disk, ...this.unanswered]) version.typed = composeChanges(version.typed, changes);
    this.text = text;
    this.isConflicted &&= this.isDirty;
  }

  private merge(content: string) {
    const text = plainTextOf(content);
    const version = this.versionBehind(text);
    const typed = inWholeWords(withoutUnchanged(version.typed, version.text), version.text);
    const merged = mergeChanges(typed, diffTexts(version.text, text), () => version.text);
    this.history.follow(merged.loser, this.text);
    this.text = applyChanges(this.text, merged.loser);
    this.form = formOf(content);
    this.disk = { text, typed: merged.winner };
    this.unanswered = [];
    this.isConflicted = this.isDirty && (this.isConflicted || merged.isConflicted);
  }

  /**
   * Returns the version on which the text on the disk is based. That may be a write whose answer was lost: the one that
   * differs least from the text.
   */
  private versionBehind(text: string): Version {
    if (this.unanswered.length === 0) return this.disk;
    const versions = [this.disk, ...this.unanswered];
    const apart = versions.map((version) => lettersApart(version.text, text));
    return versions[apart.indexOf(Math.min(...apart))] ?? this.disk;
  }
}

/** The selection tells which of several equal letters came or went. */
function typedChanges(before: string, after: string, selection: EditSelection | null): Changes {
  const cursor = selection ? Math.min(selection.before.start, selection.after.start) : Infinity;
  const start = Math.min(commonHead(before, after), cursor);
  const end = commonTail(before, after, start);
  return [{ from: start, to: before.length - end, text: after.slice(start, after.length - end) }];
}
