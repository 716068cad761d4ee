/*
 * Checks what `createStoreContext` makes of the host's choices: the modules it merges with the
 * defaults, and the source of ids it settles on.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createStoreContext, type StorePorts } from './store-context';

const ports = {} as StorePorts;

afterEach(() => {
  vi.unstubAllGlobals();
});

test('turns off only the modules that the host names', () => {
  const { modules } = createStoreContext(ports, { integrations: false });
  expect(Object.entries(modules).filter(([, on]) => !on)).toEqual([['integrations', false]]);
  expect(Object.keys(modules)).toHaveLength(7);
});

test("takes ids from the host's source, else from the platform's, else fails", () => {
  expect(createStoreContext({ ...ports, randomUUID: () => 'mine' }).uuid()).toBe('mine');
  expect(createStoreContext(ports).uuid()).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[\da-f]{4}-[\da-f]{12}$/);
  // The source is looked for when the context is built, so a host without one fails there, before
  // any id is needed.
  vi.stubGlobal('crypto', {});
  expect(() => createStoreContext(ports)).toThrow('supply ports.randomUUID');
});
