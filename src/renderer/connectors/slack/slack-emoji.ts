import table from './emoji.txt?raw';

/** A name between colons, as it stands in messages. */
const EMOJI_RE = /:([\w+-]+(?:::skin-tone-\d+)?):/g;

let slackEmojiMap: ReadonlyMap<string, string> | undefined;

/** Reads the table, which `scripts/emoji.mjs` writes. Below its heading, each line has an emoji and the emoji's names. */
function readTable() {
  const lines = table.trimEnd().split('\n').slice(1);
  return new Map(
    lines.flatMap((line) => {
      const [emoji = '', ...names] = line.split(' ');
      return names.map((name) => [name, emoji] as const);
    }),
  );
}

/** Returns the emoji for a short name like "tada". A skin tone in the name is ignored. */
export function emojiForCode(name: string): string | undefined {
  slackEmojiMap ??= readTable();
  return slackEmojiMap.get(name.replace(/::skin-tone-\d+$/, ''));
}

/** Returns an emoji, or its name for one that a workspace has made itself. */
export const emojiFor = (name: string) => emojiForCode(name) ?? `:${name}:`;

/** Puts emoji in place of their names. */
export const withEmoji = (text: string) => text.replace(EMOJI_RE, (code, name: string) => emojiForCode(name) ?? code);
