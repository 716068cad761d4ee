// Writes the table of the emoji that Slack's short names stand for. Run it after installing a newer emoji-datasource.
import { readFileSync, writeFileSync } from 'node:fs';

const emoji = JSON.parse(readFileSync(new URL('../node_modules/emoji-datasource/emoji.json', import.meta.url), 'utf8'));
const lines = emoji.map(({ unified, short_names }) => {
  const character = String.fromCodePoint(...unified.split('-').map((code) => Number.parseInt(code, 16)));
  return [character, ...short_names.toSorted()].join(' ');
});
writeFileSync(
  new URL('../src/renderer/connectors/slack/emoji.txt', import.meta.url),
  `Written by scripts/emoji.mjs\n${lines.join('\n')}\n`,
);
