import { normalizeLineEndings } from '@vorn/client-core/text/line-endings';
import { endAddresses } from '../syntax/addresses';
import { preprocessFileReferences } from '../syntax/file-references';
import { preprocessLatex } from '../syntax/formulas';

export interface Rewriting {
  text: string;
  /** The beginning of the source whose rewritten form no later text can change. */
  settledSource: string;
  settledText: string;
}

/** Rewrites a text for the parser. When the text has grown, only what may still change is rewritten again. */
export function rewriteMarkdown(written: string, before?: Rewriting): Rewriting {
  const source = normalizeLineEndings(written);
  let { settledSource, settledText } = before ?? { settledSource: '', settledText: '' };
  if (source.slice(0, settledSource.length) !== settledSource) settledSource = settledText = '';
  const end = source.lastIndexOf('\n\n') + 2;
  if (end > Math.max(1, settledSource.length)) {
    const paragraphs = source.slice(settledSource.length, end);
    const { text, isSettled } = rewrite(paragraphs);
    if (isSettled) {
      settledSource += paragraphs;
      settledText += text;
    }
  }
  return { text: settledText + rewrite(source.slice(settledSource.length)).text, settledSource, settledText };
}

function rewrite(source: string) {
  const { text, isSettled } = preprocessLatex(endAddresses(source));
  return { text: preprocessFileReferences(text), isSettled };
}
