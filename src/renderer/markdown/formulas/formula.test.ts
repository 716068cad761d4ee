import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { cpuTime } from '../../../../tests/cpu-time';
import { Formula } from './formula';

const draw = (source: string) => renderToStaticMarkup(createElement(Formula, { source, isLarge: true }));

test.each([
  ['macros that write it', `\\def\\a{${'x'.repeat(500)}}${'\\a'.repeat(900)}`],
  ['letters', 'x'.repeat(100_000)],
])('a formula of endless %s, which would take many seconds, shows as text at once', (_, source) => {
  expect(cpuTime(() => draw(source))).toBeLessThan(1000);
  expect(draw(source)).toContain(`>${source}<`);
});

test('a derivation that fills a page and has macros of its own is drawn', () => {
  const line = '\\d{L}{w_i} &= \\sum_{j=1}^{n} \\left( y_j - \\hat{y}_j \\right) \\cdot x_{ij} \\neq 0 \\\\\n';
  const source = `\\def\\d#1#2{\\frac{\\partial #1}{\\partial #2}} \\begin{aligned} ${line.repeat(40)} \\end{aligned}`;
  expect(draw(source)).not.toContain('error');
});
