import type { Scenario } from './conversation';
import { step } from './long-history';

const EDITS = 300;
const LINES = 2000;

const code = (name: string) => Array.from({ length: LINES }, (_, index) => `  ${name}(${index}, 'near');\n`).join('');

/** Three hundred edits in one turn, each of thousands of lines. */
export const longEdits: Scenario = async (conversation) => {
  for (let number = 1; number <= EDITS; number++) {
    const path = `src/trails/part-${number}.ts`;
    const input = {
      path,
      old_string: code('trail'),
      new_string: code(number % 2 ? 'path' : 'trail').replace('near', 'far'),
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
