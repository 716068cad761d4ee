import { type CodeLines, type ColoredLines, type LineEdit, sectionsOf } from './highlighting';

interface Section<State> {
  lines: readonly string[];
  /** The grammar's state at the end of the section. Until `isDone`, it is the one from before the change. */
  end?: State;
  isDone: boolean;
}

/**
 * A text that is being edited. Its sections move with their lines, so a section is highlighted again only if it
 * changes, or if what precedes it gives it another meaning, like the beginning of a comment.
 */
export class EditedSections<State> {
  private sections: Section<State>[] = [];
  private version = 0;

  constructor(private readonly isSame: (a: State | undefined, b: State | undefined) => boolean) {}

  edit({ from, removed, added }: LineEdit, version: number) {
    this.version = version;
    // A change touches at least one section: lines inserted between two sections go to the upper one.
    let first = 0;
    let top = 0;
    for (let one = this.sections[first]; one && top + one.lines.length < from; one = this.sections[++first])
      top += one.lines.length;
    let end = first;
    let bottom = top;
    for (let one = this.sections[end]; one && (end === first || bottom < from + removed); one = this.sections[++end])
      bottom += one.lines.length;

    const met = this.sections.slice(first, end).flatMap(({ lines }) => lines);
    const lines = [...met.slice(0, from - top), ...added, ...met.slice(from + removed - top)];
    const changed: Section<State>[] = lines.length
      ? sectionsOf(lines.join('\n')).map((section) => ({ lines: section.split('\n'), isDone: false }))
      : [];
    const last = changed.at(-1);
    const below = this.sections.slice(end);
    if (last) last.end = this.sections[end - 1]?.end;
    else if (below[0]) below[0].isDone = false;
    this.sections = [...this.sections.slice(0, first), ...changed, ...below];
  }

  /** Highlights the next section that needs it. Null when all have their colours. */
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
