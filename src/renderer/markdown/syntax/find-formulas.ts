/**
 * Says what a formula is. Models write four kinds: "\(x\)", "$x$", "\[x\]" and "$$x$$".
 *
 * The text is read once, from sign to sign. What opens a formula waits for what closes it, until a later opener of its
 * kind takes its place: in "C:\(old) has \(x\)" and in "for $5 and $x$", only "x" is a formula.
 *
 * Each pattern stands below the texts that show what it is for. `formulas.test.ts` has them, too.
 */

export interface Formula {
  start: number;
  end: number;
  /** Whether it is set on a line of its own. */
  isLarge: boolean;
}

/** "$$$", "Luigi ($$)", "| $$ |": prices. The parser would take them for formulas, too. */
export const PRICE_RE = /\${3,}|\$\$(?<=[(|][ \t]*\$\$)(?=[ \t]*[)|])/g;

/** All that the search stops at. Where two of them match, the upper one counts. */
const SIGNS = {
  /** "```js" and "- ~~~", above lines of code; not "```npm i``` works" */
  fence: /^[-+*\d.) \t>]*(?:`{3,}(?!.*?`)|~{3,})/,
  /** "`$PATH`" */
  code: /`+/,
  /** "\$5"; "a \\[2pt] b", where a matrix has a new row */
  escaped: /\\[\\$]/,
  /** "⟦file:/routes/$id.ts⟧" */
  marker: /⟦[^⟦⟧\n]*⟧/,
  /** "Price($)", "[$X] to [$Y]", "（$）": no formula has a dollar alone in its brackets; not "($x$)", "$]a, b[$" */
  loneDollar: /[(（]\$(?=(?:\w[^$()（）\n]*)?[)）])|\[\$(?=(?:\w[^$[\]\n]*)?\])/,
  /** "https://a.b/?$c=d&$e=f", "https://a.b/c-\(d\)" */
  address: /https?:\/\/(?:\\.|[^\s<>()`\\])*/,
  /** Nothing goes on behind it but lines of code. */
  blankLine: /\n(?=[ \t>]*$)/,
  /** "$x$" doesn't go on behind it. */
  lineEnd: /\n/,
  /** "\(x\)", "CO\(_2\)", "p\(K_a\)"; not "read\(fd\)", whose brackets are only escaped */
  opener: /(?<!\w)\\[([]|\\[([](?=\\|\w?[\^_])/,
  closer: /\\[)\]]/,
  dollars: /\$\$?/,
};
const SIGN_RE = new RegExp(
  Object.entries(SIGNS)
    .map(([name, { source }]) => `(?<${name}>${source})`)
    .join('|'),
  'gm',
);

/** "$x$", "CO$_2$", "p$K_a$", "3$d$"; not "5 $", "$/kWh", "US$5", "row$name" */
const OPENING_DOLLAR_RE = /(?<!\w)\$(?=[^\s/])|\$(?=\w?[\\^_($])/y;
/**
 * "$x$", "$n$th", "10 $\mu$m"; not the second dollar in "$5 or **$x$**", "$5 (R$ 25)", "$5-$10", "$DIR/$f",
 * "$HOME:$PATH" and "${A}${B}"
 */
const CLOSING_DOLLAR_RE = /(?<![\s/][("“*_]*(?:[A-Z]+(?=\$ \d))?)\$(?![\d{]|\w{3})/y;
/** "$$\nx\n$$", "- $$\n  x\n  $$": only these can have several lines; not "- Joe: $$\n- Luigi: $$" */
const FIRST_IN_LINE_RE = /(?<=^[ \t>]*)\$\$|(?<=^[-+*\d.) \t>]*)\$\$$/my;
const LINE_END_RE = /[ \t]*$/my;

/** The text is settled if nothing behind a blank line can change what was found. */
export function findFormulas(text: string): { formulas: Formula[]; isSettled: boolean } {
  const formulas: Formula[] = [];
  const waiting = new Map<string, number>(); // where each kind was opened
  let code = ''; // the backticks that end it
  let fence = ''; // the line that ends lines of code
  const signs = new RegExp(SIGN_RE);

  const isAt = (pattern: RegExp, place: number) => {
    pattern.lastIndex = place;
    return pattern.test(text);
  };
  const close = (opener: string, end: number) => {
    const start = waiting.get(opener);
    if (start === undefined) return false;
    const body = text.slice(start + opener.length, end - opener.length);
    const hasLines = body.includes('\n');
    const isFirst = opener === '$$' && isAt(FIRST_IN_LINE_RE, start);
    if (opener === '$$' && hasLines && !isFirst) return false;
    const isLarge = opener === '\\[' || (isFirst && (hasLines || isAt(LINE_END_RE, end)));
    // What was found inside belongs to it: "\[\text{if $x$}\]".
    while (Number(formulas.at(-1)?.start) > start) formulas.pop();
    for (const [other, place] of waiting) if (place >= start) waiting.delete(other);
    if (body.trim()) formulas.push({ start, end, isLarge });
    return true;
  };

  for (let found = signs.exec(text); found; found = signs.exec(text)) {
    const { 0: sign, index: start, groups: is = {} } = found;
    const end = signs.lastIndex;
    const run = is.fence?.replace(/^[^`~]*/, '');
    if (fence) {
      if (run?.startsWith(fence) && isAt(LINE_END_RE, end)) fence = '';
    } else if (is.blankLine) {
      waiting.clear();
      code = '';
    } else if (code) {
      if (sign === code) code = '';
    } else if (run) {
      waiting.clear();
      fence = run;
    } else if (is.code) {
      waiting.clear();
      code = sign;
    } else if (is.lineEnd || is.loneDollar) waiting.delete('$');
    else if (is.opener) waiting.set(sign, start);
    else if (is.closer) close(sign === '\\)' ? '\\(' : '\\[', end);
    else if (is.dollars) {
      const isDouble = sign === '$$';
      if ((isDouble || isAt(CLOSING_DOLLAR_RE, start)) && close(sign, end)) continue;
      if (isDouble || isAt(OPENING_DOLLAR_RE, start)) waiting.set(sign, start);
      else waiting.delete(sign);
    }
  }
  return { formulas, isSettled: !fence };
}
