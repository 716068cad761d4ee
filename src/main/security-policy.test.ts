import { expect, test } from 'vitest';
import { buildContentSecurityPolicy, isPlainDrawing } from './security-policy';

const hosts = 'https://uploads.linear.app https://*.githubusercontent.com';
const production = 'https://gateway.vorn.invalid';

test('a build for users reaches production alone', () => {
  const policy = buildContentSecurityPolicy({ reachableEnvironments: ['production'], devOrigin: null });
  expect(policy.split('; ')).toEqual([
    "default-src 'self'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "style-src 'self' 'unsafe-inline'",
    `img-src 'self' data: file: blob: ${hosts} ${production}`,
    "font-src 'self' data:",
    `connect-src 'self' file: blob: ${production} wss://gateway.vorn.invalid`,
    "object-src 'none'",
    "base-uri 'none'",
    "frame-ancestors 'none'",
    "form-action 'none'",
  ]);
});

test.each([
  ['http://localhost:5173', 'ws://localhost:5173'],
  ['https://localhost:5173', 'wss://localhost:5173'],
])('a page from the development server %s may talk to it', (devOrigin, socket) => {
  const policy = buildContentSecurityPolicy({ reachableEnvironments: ['local'], devOrigin }).split('; ');
  expect(policy).toContain("script-src 'self' 'wasm-unsafe-eval' 'unsafe-inline' 'unsafe-eval'");
  expect(policy).toContain(
    `connect-src 'self' file: blob: http://127.0.0.1:8080 ws://127.0.0.1:8080 ${devOrigin} ${socket}`,
  );
});

test.each([
  [
    '<linearGradient id="a"><stop/></linearGradient><mask id="b"><path/></mask><g mask="url(#b)"><path fill="url(#a)"/></g>',
    true,
  ],
  [`<g id="a"><path/></g>${'<use href="#a"/>'.repeat(13)}`, false],
  [
    '<style><![CDATA[text{font:600 9px Arial}]]></style><clipPath id="a"><path/></clipPath><g clip-path="url(#a)"/>',
    true,
  ],
  ['<style><![CDATA[path{/*<*/clip-path:url(#a)}]]></style><clipPath id="a"><path/></clipPath><path/>', false],
  ['<style>path{clip-path:url(#a)}</style><clipPath id="a"><path/></clipPath><path/><path/>', false],
  ['<style>@import "data:text/css,path{clip-path:u%72l(%23a)}";</style><clipPath id="a"><path/></clipPath>', false],
  ['<filter id="a"><feMorphology radius="5000"/></filter><path filter="url(#a)"/>', false],
])('a drawing of another site may show: %s', (content, may) => {
  expect(isPlainDrawing(`<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`)).toBe(may);
});
