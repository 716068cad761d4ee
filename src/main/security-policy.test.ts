import { expect, test } from 'vitest';
import { buildContentSecurityPolicy } from './security-policy';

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
    'frame-src https://*.invalid',
    `connect-src 'self' file: blob: data: ${production} wss://gateway.vorn.invalid`,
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
    `connect-src 'self' file: blob: data: http://127.0.0.1:8080 ws://127.0.0.1:8080 ${devOrigin} ${socket}`,
  );
});
