/** Tells whether a name or path matches a pattern. */
export type Matches = (text: string) => boolean;

const MANY = Symbol('any run');
type Part<Item> = typeof MANY | ((item: Item) => boolean);

/** Returns a matcher for a name, with `*`, `?`, `[a-z]` and `[!a-z]`. A character after `\` stands for itself. */
export function nameGlob(pattern: string): Matches {
  if (!/[*?[\\]/.test(pattern)) return (name) => name === pattern;
  const ending = pattern.slice(1);
  if (pattern.startsWith('*') && !/[*?[\\]/.test(ending)) return (name) => name.endsWith(ending);
  const parts = characterParts([...pattern]);
  return (name) => fits(parts, [...name]);
}

/**
 * Like `nameGlob`, but a backslash is an ordinary character: people don't escape the names that they search for. Nor do
 * they type an accent apart from its letter, as it stands in names that a Mac has written.
 */
export function searchGlob(pattern: string): Matches {
  const matches = nameGlob(pattern.replaceAll('\\', '\\\\'));
  return (name) => {
    const joined = name.normalize();
    return matches(name) || (joined !== name && matches(joined));
  };
}

/** Returns a matcher for a path with "/" between its names. `**` stands for any number of folders. */
export function pathGlob(pattern: string): Matches {
  const names = pattern.split('/');
  const parts: Part<string>[] = names.map((name) => (name === '**' ? MANY : nameGlob(name)));
  if (names.at(-1) === '**') parts.push(() => true); // matches the content of the folder, but not the folder itself
  return (path) => fits(parts, path.split('/'));
}

function characterParts(pattern: string[]): Part<string>[] {
  const parts: Part<string>[] = [];
  for (let at = 0; at < pattern.length; at++) {
    const character = pattern[at];
    if (character === '*') parts.push(MANY);
    else if (character === '?') parts.push(() => true);
    else if (character === '[' && closingBracket(pattern, at) > 0) {
      const end = closingBracket(pattern, at);
      parts.push(characterClass(pattern.slice(at + 1, end)));
      at = end;
    } else {
      const literal = character === '\\' ? pattern[++at] : character;
      parts.push((item) => item === literal);
    }
  }
  return parts;
}

/** A "]" directly after the opening bracket stands for itself. */
function closingBracket(pattern: string[], open: number): number {
  const first = open + (/[!^]/.test(pattern[open + 1] ?? '') ? 3 : 2);
  return pattern.indexOf(']', first);
}

function characterClass(members: string[]): (item: string) => boolean {
  const negated = members[0] === '!' || members[0] === '^';
  const ranges: [string, string][] = [];
  for (let at = negated ? 1 : 0; at < members.length; at++) {
    if (members[at] === '\\' && at + 1 < members.length) at++;
    const from = members[at] as string;
    const to = members[at + 1] === '-' ? members[at + 2] : undefined;
    ranges.push([from, to ?? from]);
    if (to !== undefined) at += 2;
  }
  return (item) => ranges.some(([from, to]) => from <= item && item <= to) !== negated;
}

/**
 * Only goes back to the latest `MANY`, which is enough. The time therefore grows with the product of both lengths. With
 * many stars, a regular expression could take for ever.
 */
function fits<Item>(parts: Part<Item>[], items: Item[]): boolean {
  let part = 0;
  let item = 0;
  let many = -1;
  let resume = 0;
  while (item < items.length) {
    const expected = parts[part];
    if (expected === MANY) {
      many = part++;
      resume = item;
    } else if (expected?.(items[item] as Item)) {
      part++;
      item++;
    } else if (many >= 0) {
      part = many + 1;
      item = ++resume;
    } else return false;
  }
  while (parts[part] === MANY) part++;
  return part === parts.length;
}
