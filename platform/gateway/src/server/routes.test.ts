/*
 * Checks which handler a method and path select, and with which parameters.
 */
import { expect, test } from 'vitest';
import { Routes } from './routes';

// A null name expects a refusal: `{id}` takes one segment, so `a/b` fails, while `{path*}` spans
// several and `%2F` becomes a slash.
test.each([
  ['GET', '/api/things', 'things', {}],
  ['DELETE', '/api/things', null, {}],
  ['GET', '/api/things/a%20b', 'thing', { id: 'a b' }],
  ['GET', '/api/things/a/b', null, {}],
  ['GET', '/api/notes/work/plan%2F1.md', 'note', { path: 'work/plan/1.md' }],
])('%s %s', (method, path, name, params) => {
  const routes = new Routes<string>();
  routes.add('GET /api/things', 'things');
  routes.add('GET /api/things/{id}', 'thing');
  routes.add('GET /api/notes/{path*}', 'note');
  const find = () => routes.find(method, path);
  if (name === null) expect(find).toThrow('There is no');
  else expect(find()).toMatchObject({ handler: name, params });
});
