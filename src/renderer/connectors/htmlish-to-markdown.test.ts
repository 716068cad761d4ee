/*
 * Checks the conversion of markdown mixed with HTML in three ways: fixed pairs of input and
 * output, random sequences of tags compared with a simple second converter, and timings that catch
 * quadratic growth. The pairs and timings use htmlishToMarkdown, which sets code and tables aside
 * first. The random texts go straight to htmlishProseToMarkdown, as their pieces hold no backticks
 * or comments. A change to how one of those tags is converted has to be made in plainly too.
 */
import { expect, test } from 'vitest';
import { cpuTime } from '../../../tests/cpu-time';
import { htmlishProseToMarkdown, htmlishToMarkdown } from './htmlish-to-markdown';

const site = __GITHUB_SITE__;

// The result is trimmed, which is why the space left by `<hr>` does not show. Bold needs a tag
// without attributes, so `<strong class="x">` only leaves spaces. The last pair contains the very
// signs that mark kept pieces: they turn into spaces, so a text cannot refer to a kept piece by
// itself.
test.each([
  ['<H2 align="center">\n  Why </H2>Because<br/>of<p>tides</p>', '## Why\nBecause\nof\ntides'],
  ['<ul>\n<li>\n  <p>One</p></li>\n<li>Two</li></ul>After', '- One\n\n- Two\nAfter'],
  ['<b>bold</b> <em>fine</em> <strong class="x">kept</strong>', '**bold** *fine*  kept'],
  ['<details><summary>Log</summary>H<sub>2</sub>O</details><hr>', 'LogH2O'],
  // Links and images
  ['<a name="top"></a><a class="x" href="/a/b/pull/7">the <b>fix</b></a>', `[the **fix**](${site}/a/b/pull/7)`],
  [
    '<a href="https://tides.example"><img width="9" src="//pier.example/a.png"></a>',
    '[![](https://pier.example/a.png)](https://tides.example)',
  ],
  [
    '[chart](/a/chart.png "Tides") ![](/b) [far](https://tides.example/x)',
    `[chart](${site}/a/chart.png "Tides") ![](${site}/b) [far](https://tides.example/x)`,
  ],
  [
    `<a href='https://tides.example/"x"'>one</a> <a href="https://tides.example/low (spring)">two</a> <img src='/a b.png'>`,
    `[one](https://tides.example/"x") [two](https://tides.example/low%20%28spring%29) ![](${site}/a%20b.png)`,
  ],
  // What only looks like a tag
  [
    '<https://tides.example/a> Promise<User> Map<string, User> a <b or <i>c</i>',
    '<https://tides.example/a> Promise<User> Map<string, User> a <b or *c*',
  ],
  // Code
  ['```html\n<b>x</b>\n\n\n\n<!-- y -->\n```\n<b>z</b>', '```html\n<b>x</b>\n\n\n\n<!-- y -->\n```\n**z**'],
  ['<b>Run `<i>x</i>` `y`</b> ```\n<br>', '**Run `<i>x</i>` `y`** ```\n<br>'],
  ['````\n```\n<b>x</b>\n```\n`````<b>y</b>', '````\n```\n<b>x</b>\n```\n`````**y**'],
  ['``<b>`` <b>x</b> `y`', '``<b>`` **x** `y`'],
  ['<code>&lt;b&gt;tide&lt;/b&gt;</code> <code>open', '`<b>tide</b>`  open'],
  ['<pre><code>&lt;b&gt;\n\n&lt;i&gt;</code></pre>', '```\n<b>\n\n<i>\n```'],
  ['~~~ html\n<b>x</b>\n```\n~~~~\n<b>y</b> ~~~<b>z</b>', '~~~ html\n<b>x</b>\n```\n~~~~\n**y** ~~~**z**'],
  ['> - ~~~\n>   <b>x</b>\n>   ~~~\n\n<b>y</b>', '> - ~~~\n>   <b>x</b>\n>   ~~~\n\n**y**'],
  // Tables
  [
    'Seats<br>\n\n| Pier | Boats |\r\n|---|:-:|\r\n| <b>1<br/>2</b> | <ul><li>Eider</li></ul> |\r\n\r\na|b<br>c',
    'Seats\n\n| Pier | Boats |\n|---|:-:|\n| **1&#10;2** |- Eider|\n\na|b\nc',
  ],
  ['a | b\n-|-\n<code>x&#124;y</code> | <h3>Z</h3> `<br>` \\|', 'a | b\n-|-\n`x\\|y` |Z&#10; `<br>` \\|'],
  ['a | b\n-|-\n[x](/a/b) | 2', `a | b\n-|-\n[x](${site}/a/b) | 2`],
  // Comments
  ['a<!-- run `test`\n```\n-->b<!-- c --!>d `<!--` e<!-- f `g`', 'a b d `<!--` e'],
  ['odd \ue0000\ue001 signs `x`', 'odd  0  signs `x`'],
])('%j becomes %j', (text, markdown) => expect(htmlishToMarkdown(text)).toBe(markdown));

/** Converts simple HTML in the obvious way, which would take quadratic time for hostile texts. */
function plainly(text: string) {
  // Pairs are converted before the catch-all near the end, which blanks the tags that found no
  // partner. A pair ends at the first closing tag of its name: `<b><b>x</b>` becomes `**<b>x**`
  // and then `** x**`. Blank lines are tidied last, because the earlier steps produce them.
  return text
    .replace(/<h([1-6])(?:\s[^<>]*)?>(.*?)<\/h\1>/gis, (_, level, title) => `\n${'#'.repeat(level)} ${title.trim()}\n`)
    .replace(/<br>|<\/?p>/gi, '\n')
    .replace(/<li>\s*/gi, '\n- ')
    .replace(/<\/li>/gi, '')
    .replace(/<(b|strong)>(.*?)<\/\1>/gis, '**$2**')
    .replace(/<(i|em)>(.*?)<\/\1>/gis, '*$2*')
    .replace(/<a\s[^<>]*?href="([^"<>]*)"[^<>]*>(.*?)<\/a>/gis, '[$2]($1)')
    .replace(/\]\(\//g, `](${site}/`)
    .replace(/<code>(.*?)<\/code>/gis, (_, code) =>
      code.includes('\n') ? ['', '```', code, '```', ''].join('\n') : `\`${code}\``,
    )
    .replace(/<\/?(?:h\d|b|strong|i|em|a|code)(?:\s[^<>]*)?>/gi, ' ')
    .replace(/^[ \t]+$/gm, '')
    .replace(/\n{3,}/g, '\n\n');
}

test('elements that are nested, crossed or left open come out as by plain patterns', () => {
  const names = ['h1', 'h2', 'b', 'strong', 'i', 'em', 'a', 'code', 'li', 'p'];
  // "<b" and ">" are separate pieces, so tags can also arise from neighbours or stay unfinished.
  const pieces = [
    ...names.flatMap((name) => [`<${name}>`, `</${name}>`]),
    '<a href="/x">',
    '<h1 id="a">',
    '<b',
    '>',
    ' ',
    '\n',
    'tide',
  ];
  // A fixed seed gives the same 5000 texts in each run, so a failure can be repeated.
  let seed = 7;
  const pick = () => {
    // The product stays below 2^47, so it is exact as a number. The first step gives 7 * 48,271 =
    // 337,897, which modulo the 27 pieces is 19 and picks "</p>".
    seed = (seed * 48_271) % 2_147_483_647;
    return pieces[seed % pieces.length];
  };
  for (let round = 0; round < 5000; round++) {
    const text = Array.from({ length: 12 }, pick).join('');
    expect(htmlishProseToMarkdown(text), text).toBe(plainly(text));
  }
});

test.each([
  '<',
  '<a href="',
  '<a href="x">',
  '<a <a href="x',
  '<img src="',
  '<h1>',
  '<h1',
  '<b><strong>',
  '<code>',
  '</b>',
  '~~~',
  '~~~ a\n',
  '- ',
  'a\n-|-\n',
  '|',
  '|\n',
  '<!--',
  '<!-- -',
  '`',
  '`a',
  '``` ',
  `${'`'.repeat(32_000)} `,
  '[a](/',
  '](/',
  ' ',
  '\n',
  ' \n',
  '<li> ',
  '\t ',
  '&#',
  '\ue000',
  '<a\t',
])('four times as much of %j takes about four times as long', (piece) => {
  const time = (length: number) => {
    // repeat rounds its count down, so the text may fall a little short of the length. The piece
    // of 32,001 characters is repeated once for the short text and four times for the long one.
    const text = piece.repeat(length / piece.length);
    // Some ends leave everything open and others close it only at the very end, so both searches
    // in vain and searches across the whole text are timed.
    const ends = ['', 'x', '>', '">', '</a>', '</h1></code>'];
    return cpuTime(() => ends.map((end) => htmlishToMarkdown(text + end)));
  };
  const short = time(2 ** 15);
  // The factor 8 lies between the 4 of linear and the 16 of quadratic time; the constant absorbs
  // noise when the short run takes almost nothing.
  expect(time(2 ** 17)).toBeLessThan(8 * short + 300); // in quadratic time, it would be 16 times as long
});
