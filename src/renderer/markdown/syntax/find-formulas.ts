/**
 * Says what a formula is. Models write four kinds: "\(x\)", "$x$", "\[x\]" and "$$x$$".
 *
 * The text is read once, from sign to sign. A sign that may open a formula waits for one that closes it, and makes room for
 * a later one of its kind: "C:\(old) has \(x\)" and "for $5 and $x$" have no formula but "x".
 *
 * Each pattern has examples, which are also in the tests. To add a case, begin there.
 */

export interface Formula {
  start: number;
  end: number;
  /** Whether it is set on a line of its own. */
  isLarge: boolean;
}

/** "$$$", "Luigi ($$)", "| $$ |": prices, which the parser would take for formulas, too */
export const PRICE_RE = /\${3,}|\$\$(?<=[(|][ \t]*\$\$)(?=[ \t]*[)|])/g;

/** Where two of them match, the upper one counts. */
const SIGNS = {
  /** Begins lines of code: "```js", "- ~~~". In "```npm i``` works", the code ends in the same line. */
  fence: /^[-+*\d.) \t>]*(?:`{3,}(?!.*`)|~{3,})/,
  /** "`$PATH`" */
  code: /`+/,
  /** "\$5"; "a \\[2pt] b", where a new row of a matrix begins */
  escaped: /\\[\\$]/,
  /** "⟦file:/routes/$id.ts⟧" */
  marker: /⟦[^⟦⟧\n]*⟧/,
  /** "https://a.b/?$top=5", "https://a.b/c-\(d\)" */
  address: /https?:\/\/(?:\\.|[^\s<>()`\\])*/,
  blankLine: /\n(?=[ \t>]*$)/,
  lineEnd: /\n/,
  /** "\(x\)", "CO\(_2\)"; not "read\(fd\)", whose brackets are only escaped */
  opener: /(?<!\w)\\[([]|\\[([](?=[\\^_])/,
  closer: /\\[)\]]/,
  /** "$x$", "$$x$$" */
  dollars: /\$\$?/,
};
const SIGN_RE = new RegExp(
  Object.entries(SIGNS)
    .map(([name, { source }]) => `(?<${name}>${source})`)
    .join('|'),
  'gm',
);

/** "$x$", "CO$_2$"; not "5 $", "$/kWh", "US$5", "row$name" */
const OPENING_DOLLAR_RE = /(?<!\w)\$(?=[^\s/])|\$(?=[\\^_(])/y;
/** "$x$", "$n$th", "10 $\mu$m"; not the second one in "$5 or **$x$**", "$5 (R$ 25)", "$5-$10", "$HOME/$USER", "${A}${B}" */
const CLOSING_DOLLAR_RE = /(?<!\s[("“*_]*(?:[A-Z]+(?=\$ \d))?)\$(?![\d{]|\w{3})/y;
/** Only such a formula can have several lines: "$$\nx\n$$", "- $$\n  x\n  $$". In "- a: $$\n- b: $$", they are prices. */
const FIRST_IN_LINE_RE = /(?<=^[ \t>]*)\$\$|(?<=^[-+*\d.) \t>]*)\$\$$/my;
const LINE_END_RE = /[ \t]*$/my;

/** Also returns whether the text is settled, so that nothing behind a blank line can change what was found. */
export function findFormulas(text: string) {
  const formulas: Formula[] = [];
  const waiting = new Map<string, number>();
  const signs = new RegExp(SIGN_RE);
  let code = '';
  let fence = '';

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
    } else if (is.lineEnd) waiting.delete('$');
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
