import table from './emoji.txt?raw';

let slackEmojiMap: ReadonlyMap<string, string> | undefined;

/** Each line has an emoji and its names. */
function readTable() {
  const lines = table.trimEnd().split('\n');
  return new Map(
    lines.flatMap((line) => {
      const [emoji = '', ...names] = line.split(' ');
      return names.map((name) => [name, emoji] as const);
    }),
  );
}

/** The emoji of a short name like "tada". Its skin tone is left out. */
export function emojiForCode(name: string): string | undefined {
  slackEmojiMap ??= readTable();
  return slackEmojiMap.get(name.replace(/::skin-tone-\d+$/, ''));
}

/** Workspaces have emoji of their own, which only their names can stand for. */
export const emojiFor = (name: string) => emojiForCode(name) ?? `:${name}:`;
