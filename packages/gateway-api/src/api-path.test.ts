/*
 * Checks that text inserted into a path can't lead to another endpoint, and that a query drops
 * empty values but keeps `false` and 0.
 */
import { expect, test } from 'vitest';
import { apiPath, query } from './api-path';

test.each([
  { id: '3f1c2b4a-0000-4000-8000-000000000001', path: '/api/things/3f1c2b4a-0000-4000-8000-000000000001/stop' },
  { id: '../session', path: '/api/things/..%2Fsession/stop' },
  { id: '%2e%2e', path: '/api/things/%252e%252e/stop' },
  { id: 'a b?x=1#y', path: '/api/things/a%20b%3Fx%3D1%23y/stop' },
])('$id stays one segment of the path', ({ id, path }) => {
  expect(apiPath`/api/things/${id}/stop`).toBe(path);
  // The URL parser resolves dot segments, even ones written as "%2e%2e". With the percent signs
  // encoded as "%25", the id comes through unchanged.
  expect(new URL(path, 'https://gateway.example').pathname).toBe(path.replace(/\?.*/, ''));
});

test.each(['..', '.'])('"%s" is refused', (id) => {
  expect(() => apiPath`/api/things/${id}/stop`).toThrow(`"${id}" cannot be a part of an address`);
});

test.each([
  { parameters: {}, text: '' },
  { parameters: { status: '', pinned: undefined, project_id: null, state: [] }, text: '' },
  { parameters: { pinned: false, limit: 0 }, text: '?pinned=false&limit=0' },
  { parameters: { b: 'Zürich & Genf', a: ['x', 'y'] }, text: '?b=Z%C3%BCrich+%26+Genf&a=x&a=y' },
])('the query of $parameters', ({ parameters, text }) => {
  expect(query(parameters)).toBe(text);
});
