import { expect, test } from 'vitest';
import { cpuTime } from '../../../tests/cpu-time';
import { decodeEntities } from './html';
import { prBodySnippet, stripInline } from './pull-request-snippet';

test.each([
  ['&amp;lt; is &lt;', '&lt; is <'],
  ['&#65;&#x1F600;&#X42;&#39;', "A😀B'"],
  ['&#1114112;&#x110000;&#99999999999999999999;', '\ufffd\ufffd\ufffd'],
])('%s decodes to %s', (text, decoded) => expect(decodeEntities(text)).toBe(decoded));

test.each([
  ['**Bold** and `code`<br>~~gone~~', 'Bold and code gone'],
  [
    'in <b>May</b>. <https://a.example> has a `Map<string, Day>`<hr>',
    'in May. https://a.example has a Map<string, Day>',
  ],
  ['`max_seats` __is__ _low_tide_ in ~5 minutes', 'max_seats is low_tide in ~5 minutes'],
  ['see ![a [b] c](x.png) and [d](y)', 'see a [b] c and d'],
  ['[open](x [and](y) <left', 'open <left'],
  ['  12) third', 'third'],
  ['- [ ] task', '[ ] task'],
  ['> said', 'said'],
  ['## Title', 'Title'],
  ['&lt;b&gt; stays', '<b> stays'],
])('the words of "%s" are "%s"', (line, words) => expect(stripInline(line).trim()).toBe(words));

const words = (count: number) => 'x'.repeat(count);

test.each([
  ['<!-- a\n\nform --!>\r\n## Why\r\n\r\nFirst\r\n### Aside\r\nline.\r\n\r\nSecond.', 'First line.'],
  ['<h2>Why</h2>\n\n<p>Tides</p>\n<h2>How', 'Tides How'],
  ['[//]: # (note)\n<br />\nProse', 'Prose'],
  ['Kept <!-- never closed\nProse', 'Kept'],
  [`${words(400)} ${words(99)}`, `${words(400)}…`],
  [`${words(200)} ${words(299)}`, `${words(200)} ${words(279)}…`],
  [`${words(479)}😀😀`, `${words(479)}…`],
  [null, ''],
])('the snippet of %j is %j', (body, snippet) => expect(prBodySnippet(body)).toBe(snippet));

test.each(['<', '[a](', '![', '[[', '[', '<!--', '[a][', '(', '&#', '<a [b](', '<br ', '_', 'a_', '<https:'])(
  'a long line of "%s" holds nothing up',
  (opener) => {
    const line = opener.repeat(60_000 / opener.length);
    const closers = ['', '>', ')', ']', '](x)>'];
    const time = cpuTime(() => closers.map((closer) => prBodySnippet(line + closer)));
    expect(time).toBeLessThan(1000); // some ms; in quadratic time, many seconds
  },
);
