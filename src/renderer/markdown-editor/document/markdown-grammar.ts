import type { Text } from 'mdast';
import remarkCjkFriendly from 'remark-cjk-friendly/parseOnly';
import remarkGfm from 'remark-gfm';
import remarkParse from 'remark-parse';
import remarkStringify, { type Options } from 'remark-stringify';
import { type Processor, unified } from 'unified';

/**
 * Syntax that the editor shows as plain text: everything in angle brackets, and references to other places of the
 * document. So each block can be read and written without the others.
 */
const PLAIN_TEXT = ['htmlFlow', 'htmlText', 'autolink', 'definition', 'gfmFootnoteDefinition', 'gfmFootnoteCall'];

function remarkPlainText(this: Processor) {
  const data = this.data();
  data.micromarkExtensions = [...(data.micromarkExtensions ?? []), { disable: { null: PLAIN_TEXT } }];
}

export type Bullet = '-' | '*' | '+';

const writeText: NonNullable<Options['handlers']>['text'] = (node: Text, _, state, info) =>
  // Characters that mean nothing in this grammar need no backslash.
  state.safe(node.value, info).replace(/\\([\s\S])/g, (escaped, char) => ('<@:'.includes(char) ? char : escaped));

const createProcessor = (bullet: Bullet) =>
  unified()
    .use(remarkParse)
    .use(remarkGfm, { singleTilde: false, tablePipeAlign: false })
    .use(remarkCjkFriendly)
    .use(remarkPlainText)
    .use(remarkStringify, { bullet, rule: '-', resourceLink: true, handlers: { text: writeText } })
    .freeze();

const processors = { '-': createProcessor('-'), '*': createProcessor('*'), '+': createProcessor('+') };

/** Reads markdown, and writes it with the given sign for the items of lists. */
export const processorFor = (bullet: Bullet) => processors[bullet];
