import { type CodeLines, type ColoredLines, changedLines, sectionsOf } from './highlighting';

interface Section<State> {
  lines: readonly string[];
  /** The grammar's state at its end, or what that was before it changed. */
  end?: State;
  isDone: boolean;
}

/**
 * A text that is being edited. Its sections move with their lines, so only those are highlighted anew that change, or
 * that come to stand in another state, as behind a comment that was opened.
 */
export class EditedSections<State> {
  private lines: readonly string[] = [];
  private sections: Section<State>[] = [];
  private version = 0;

  constructor(private readonly isSame: (a: State | undefined, b: State | undefined) => boolean) {}

  setText(text: string, version = 0) {
    const next = text.split('\n');
    const { from, removed, added } = changedLines(this.lines, next);
    const growth = next.length - this.lines.length;
    this.lines = next;
    this.version = version;
    if (removed === 0 && added.length === 0) return;

    // The change meets at least one section, which takes up lines that come between two.
    let first = 0;
    let top = 0;
    for (let one = this.sections[first]; one && top + one.lines.length < from; one = this.sections[++first])
      top += one.lines.length;
    let end = first;
    let bottom = top;
    for (let one = this.sections[end]; one && (end === first || bottom < from + removed); one = this.sections[++end])
      bottom += one.lines.length;
    const changed = next.slice(top, bottom + growth);
    const sections: Section<State>[] = changed.length
      ? sectionsOf(changed.join('\n')).map((section) => ({ lines: section.split('\n'), isDone: false }))
      : [];
    const last = sections.at(-1);
    if (last) last.end = this.sections[end - 1]?.end;
    const below = this.sections.slice(end);
    if (!last && below[0]) below[0].isDone = false;
    this.sections = [...this.sections.slice(0, first), ...sections, ...below];
  }

  /** Null when all have their colours. */
  highlightNext(tokenize: (section: string, start?: State) => { lines: CodeLines; end?: State }): ColoredLines | null {
    let from = 0;
    for (const [index, section] of this.sections.entries()) {
      if (section.isDone) {
        from += section.lines.length;
        continue;
      }
      const { lines, end } = tokenize(section.lines.join('\n'), this.sections[index - 1]?.end);
      const next = this.sections[index + 1];
      if (next && !this.isSame(end, section.end)) next.isDone = false;
      section.end = end;
      section.isDone = true;
      return { version: this.version, from, lines };
    }
    return null;
  }
}
