/*
 * Works on files through the conversation's tools: one scenario appends a note, one marks the
 * lines of a list as done, and one takes a temporary folder from creation to removal. Calls are
 * awaited one by one, because later ones build on the file or folder that earlier ones left.
 */
import type { Conversation, Scenario } from './conversation';

const NOTE = 'vorn-note.md';

/** Adds the message to a file in the thread's folder. */
export const takeNote: Scenario = async (conversation) => {
  const content = `- ${conversation.message}\n`;
  const write = (why: string) => conversation.callTool('write_file', { path: NOTE, content, append: true }, why);
  let answer = await write('I write it down.');
  // A failed append is tried once more, but only if the file could be read in between. If the read
  // fails too, the text of the first failure is what gets said.
  if (answer.outcome !== 'success') {
    const earlier = await conversation.callTool('read_file', { path: NOTE }, 'I read the earlier notes first.');
    if (earlier.outcome === 'success') answer = await write('Now I add mine.');
  }
  await conversation.say(answer.outcome === 'success' ? `It stands in \`${NOTE}\`.` : answer.text);
};

const LIST = 'vorn-list.md';
const EDITS = 300;

/** Edits three hundred lines of a file in the thread's folder, one after the other. "revise 20" edits fewer. */
export const editOften: Scenario = async (conversation) => {
  // Only the first run of digits counts; a message without digits gives 300 lines.
  const length = Number(/\d+/.exec(conversation.message)?.[0] ?? EDITS);
  const lines = Array.from({ length }, (_, index) => `- part ${index + 1}: open`);
  await conversation.callTool('read_file', { path: LIST }, 'Is there a list already?');
  const content = `${lines.join('\n')}\n`;
  let answer = await conversation.callTool('write_file', { path: LIST, content }, 'I begin a new one.');
  for (const line of lines) {
    // Checks the write or edit before this one, so a failure ends the run before the next edit
    // starts.
    if (answer.outcome !== 'success') return conversation.say(answer.text);
    // The colon after the number keeps each match unique: `- part 1: open` does not occur within
    // `- part 10: open`.
    const input = { path: LIST, old_string: `${line}\n`, new_string: `${line.replace('open', 'done')}\n` };
    answer = await conversation.callTool('edit_file', input, '');
  }
  return conversation.say(`All parts in \`${LIST}\` are done.`);
};

/** Uses ten tools in a row, on a file in a new folder. */
export const useTenTools: Scenario = async (conversation) => {
  const made = await run(conversation, 'mktemp -d', 'I make a folder to try things out.');
  // The output of mktemp ends with a line break, which would otherwise end up inside the path and
  // the quoted commands.
  const folder = made.text.trim();
  if (made.outcome !== 'success') return conversation.say(`That did not work. ${folder}`);
  const path = `${folder}/colours.txt`;
  const inFolder = (command: string) => `cd '${folder}' && ${command}`;

  await conversation.callTool('write_file', { path, content: 'red\ngreen\nblue\n' }, 'Some colours to begin with.');
  await conversation.callTool('read_file', { path }, 'Did they arrive?');
  await run(conversation, inFolder('sort colours.txt'), 'In order they are easier to find.');
  await conversation.callTool('write_file', { path, content: 'blue\ngreen\nred\nyellow\n' }, 'Yellow was missing.');
  await run(conversation, inFolder('wc -l colours.txt'), 'How many are there now?');
  await conversation.callTool('list_files', { path: folder }, 'Is there anything else?');
  await run(conversation, inFolder('grep -n ee colours.txt'), 'Which one has two Es?');
  await run(conversation, inFolder('rm colours.txt'), 'I tidy up.');
  // rmdir removes only empty folders, so colours.txt has to be gone by now.
  await run(conversation, `rmdir '${folder}'`, 'And the folder goes too.');
  return conversation.say('All tools work.');
};

const run = (conversation: Conversation, command: string, why: string) =>
  conversation.callTool('bash', { command }, why);
