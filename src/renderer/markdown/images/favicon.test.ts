import { expect, test } from 'vitest';
import { domainAccent, domainMonogram, hostLabel } from './favicon';

test.each([
  ['https://www.example.com:8080/a?b', 'example.com', 'E'],
  ['https://docs.example.com', 'docs.example.com', 'E'],
  ['app.dev/x', 'app.dev', 'A'],
  ['www.example.com/x', 'example.com', 'E'],
  ['localhost:3000/x', 'localhost:3000', 'L'],
  ['-é7.org', '-é7.org', '7'],
  ['ü', 'ü', '?'],
])('%s is shown as %s and %s', (url, host, monogram) => {
  expect(hostLabel(url)).toBe(host);
  expect(domainMonogram(url)).toBe(monogram);
});

test('a site has the same colour everywhere, also where its hash has no positive counterpart', () => {
  expect(domainAccent('https://www.example.com/a')).toBe(domainAccent('example.com'));
  expect(domainAccent('polygenelubricants')).toBe('#ffb224');
});
