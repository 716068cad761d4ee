/*
 * Records a long series of finished edits through step, with made-up input and metadata, so no
 * file is touched.
 */
import type { Scenario } from './conversation';
import { step } from './long-history';

const EDITS = 300;
const LONG_EDIT = 10;

/**
 * For `trail` and 2 this gives the lines `trail(0, 'near');` and `trail(1, 'near');`, each
 * indented and ended by a line break.
 */
const code = (name: string, lineCount: number) =>
  Array.from({ length: lineCount }, (_, index) => `  ${name}(${index}, 'near');\n`).join('');

/** Makes three hundred edits in one turn. Every tenth changes thousands of lines. */
export const longEdits: Scenario = async (conversation) => {
  for (let number = 1; number <= EDITS; number++) {
    const path = `src/trails/part-${number}.ts`;
    const lineCount = number % LONG_EDIT ? 30 : 2000;
    // Odd parts rename every line; even ones keep `trail`. replace changes just the first `near`.
    const input = {
      path,
      old_string: code('trail', lineCount),
      new_string: code(number % 2 ? 'path' : 'trail', lineCount).replace('near', 'far'),
    };
    const metadata = { type: 'edit_file', start_line: number, replacements: 1, path };
    step(conversation, number % 10 ? '' : `Part ${number} is done.`, {
      name: 'edit_file',
      input,
      metadata,
      runs: 'on the device',
    });
  }
  await conversation.say('All parts are done.');
};
