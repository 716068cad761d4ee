import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { cpuTime } from '../../../../tests/cpu-time';
import { Formula } from './formula';

const draw = (source: string) => renderToStaticMarkup(createElement(Formula, { source, isLarge: true }));

test.each([
  ['macros that write it', `\\def\\a{${'x'.repeat(500)}}${'\\a'.repeat(900)}`],
  [
    'arguments that macros double and hand on',
    `${[...'abcdefghijklmnop'].map((name, index) => `\\def\\${name}#1{\\${'bcdefghijklmnopq'[index]}{#1#1}}`).join('')}\\def\\q#1{\\q{#1}}\\a{x}`,
  ],
  ['letters', 'x'.repeat(100_000)],
  ['verbatim letters', `\\verb|${'x'.repeat(100_000)}|`],
  ['cells', `\\begin{matrix}${'&'.repeat(2500)}\\end{matrix}`],
])('a formula of endless %s, which would take many seconds, shows as text at once', (_, source) => {
  let shown = '';
  expect(cpuTime(() => (shown = draw(source)))).toBeLessThan(2000);
  expect(shown).toContain(source.replaceAll('&', '&amp;'));
  expect(shown).not.toContain('<math');
});

test.each(['', '\\boxed'])('a derivation that fills two pages and has macros of its own is drawn: %s', (frame) => {
  const line = '\\d{L}{w_i} &= \\sum_{j=1}^{n} \\left( y_j - \\hat{y}_j \\right) \\cdot x_{ij} \\neq 0 \\\\\n';
  const source = `\\def\\d#1#2{\\frac{\\partial #1}{\\partial #2}} ${frame}{\\begin{aligned} ${line.repeat(60)} \\end{aligned}}`;
  expect(draw(source)).toContain('<math');
});

test('screen readers get the formula itself', () => {
  expect(draw('x')).toMatch(/<math[^>]*><semantics role="none">/);
});
