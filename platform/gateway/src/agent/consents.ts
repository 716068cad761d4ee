/*
 * Shows the user tool calls that wait for approval. `askForConsent` reads the message and takes
 * one of two ways: a tool name with JSON arguments goes to `callTools`, which runs the call once
 * it is allowed, while anything else picks from the prepared calls and hands them to `play`.
 * Prepared calls come from `callsFor`, which fits them to the current device, or from the fixed
 * `longCalls`.
 */
import type { Conversation, Scenario } from './conversation';
import { play } from './play-calls';
import type { PlayedCall } from './played-calls';

/** Returns a call for each kind of approval card. None of the calls is carried out. */
const callsFor = ({ device }: Conversation): PlayedCall[] => {
  // Without a connected device, the calls still need a name to show, so they say "worker".
  const on = { device: device?.slug ?? 'worker' };
  const path = 'src/map/draw-trails.ts';
  return [
    {
      name: 'edit_file',
      input: { ...on, path, old_string: 'const trails = all();\n', new_string: 'const trails = inView();\n' },
    },
    { name: 'write_file', input: { ...on, path: 'docs/map.md', content: '# The map\n\nIt draws what is in view.\n' } },
    { name: 'bash', input: { ...on, command: 'rm -rf build && npm run build' } },
    { name: 'delete_file', input: { ...on, path: 'public/map-old.json' } },
    {
      name: 'copy_file',
      input: {
        source_device: on.device,
        destination_device: 'worker',
        source: 'public/map.json',
        destination: '~/backup/map.json',
      },
    },
    { name: 'read_file', input: { ...on, path: '~/.ssh/config' } },
    { name: 'list_files', input: { ...on, path: '~/Documents', pattern: '*.pdf', recursive: true } },
    { name: 'grep', input: { ...on, pattern: 'drawTrails\\(', path: 'src', file_pattern: '*.ts' } },
    { name: 'glob', input: { ...on, pattern: '**/*.test.ts', path: 'src' } },
    {
      name: 'ask_user',
      input: {
        person: 'Noor Haddad',
        questions: [{ question: 'Which trails close in autumn?', options: [{ label: 'All' }, { label: 'None' }] }],
      },
    },
    { name: 'water_the_plants', input: { room: 'Office', litres: 2 } },
  ];
};

/**
 * Counts from 1 and joins without a final line break, so `numbered(2, …)` gives two lines with one
 * break between them.
 */
const numbered = (count: number, line: (number: number) => string) =>
  Array.from({ length: count }, (_, index) => line(index + 1)).join('\n');

/**
 * The command has 200 lines, with the deletion last, after 199 harmless ones. In the edit, every
 * third line turns from "open" to "closed": 666 of 2000 lines differ.
 */
const longCalls: readonly PlayedCall[] = [
  { name: 'bash', input: { command: `${numbered(199, (number) => `echo "step ${number}"`)}\nrm -rf build` } },
  {
    name: 'edit_file',
    input: {
      path: 'data/trails.csv',
      old_string: numbered(2000, (number) => `${number};trail ${number};open`),
      new_string: numbered(2000, (number) => `${number};trail ${number};${number % 3 ? 'open' : 'closed'}`),
    },
  },
  {
    name: 'delete_file',
    input: { path: `${'a-folder-with-a-long-name/'.repeat(11)}and-the-file-at-its-end.json` }, // about 300 characters
  },
];

/**
 * Asks to allow all of these calls, or those that the message names. "long" asks for calls that need much room. A call
 * with arguments of the user's own, as in `consent bash {"command": "date"}`, is carried out.
 */
export const askForConsent: Scenario = async (conversation) => {
  const { message } = conversation;
  // The pattern spans the whole message, with single spaces between its parts; the `s` flag lets
  // the JSON run over several lines. Without a match, both names are undefined. Braces around
  // invalid JSON make `JSON.parse` throw, which ends the scenario.
  const [, name, input] = /^\S+ (\w+) (\{.*\})$/s.exec(message) ?? [];
  if (name && input) {
    await conversation.callTools([{ name, input: JSON.parse(input) }], 'May I?');
    return conversation.say('That was all.');
  }
  const calls = message.includes('long') ? longCalls : callsFor(conversation);
  // Names are searched anywhere in the message and combine with "long": "consent long bash" shows
  // just the long command. "consent long grep" matches none of the long calls, and so shows all
  // three.
  const named = calls.filter(({ name }) => message.includes(name));
  await play(conversation, named.length > 0 ? named : calls, 'May I?', undefined, true);
  return conversation.say('That was all.');
};
