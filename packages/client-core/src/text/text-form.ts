import { detectLineEnding, type LineEnding, normalizeLineEndings, restoreLineEndings } from './line-endings';

/** Programs expect this mark at the very beginning of a file, if at all. In front of any other text it is an error. */
const BYTE_ORDER_MARK = '\ufeff';

/** What a file has besides the text that people see. It stays out of editors, and comes back when the file is saved. */
export interface TextForm {
  hasMark: boolean;
  lineEnding: LineEnding;
}

export const formOf = (content: string): TextForm => ({
  hasMark: content.startsWith(BYTE_ORDER_MARK),
  lineEnding: detectLineEnding(content),
});

/** Returns the text that people see, with line feeds only. `inForm` makes it the content of a file again. */
export const plainTextOf = (content: string): string =>
  normalizeLineEndings(content.startsWith(BYTE_ORDER_MARK) ? content.slice(1) : content);

export const inForm = (text: string, { hasMark, lineEnding }: TextForm): string =>
  (hasMark ? BYTE_ORDER_MARK : '') + restoreLineEndings(text, lineEnding);
