/*
 * Runs `migrate` on saved records of several versions, among them damaged ones, and compares the
 * results.
 */
import { expect, test } from 'vitest';
import { migrate } from './migrations';
import { navPersistDefaults, persistedDefaults } from './persisted-state';

// `toMatchObject` ignores further keys, so a row proves just the values it names. The number 4 is
// no usable project id and leaves `projectMru` empty.
test.each([
  [0, { leftSidebarWidth: 350 }, persistedDefaults()],
  [5, null, persistedDefaults()],
  [10, { defaultModelId: 'm1' }, { defaultModelId: 'm1' }],
  [11, { later: true }, { later: true }],
  [3, { lastProjectId: 'p1' }, { lastProjectId: 'p1', projectMru: ['p1'] }],
  [3, { lastProjectId: 4 }, { projectMru: [] }],
  [5, {}, { compactTerminalCalls: true }],
  [6, { updateCohort: 'nightly' }, { updateCohort: 'prod' }],
  [6, { updateCohort: 'staging' }, { updateCohort: 'staging' }],
  [7, { compactTerminalCalls: false }, { compactTerminalCalls: true }],
  [8, { tabs: [1], sidePanelOpen: true, leftSidebarWidth: 350 }, { ...navPersistDefaults(), leftSidebarWidth: 350 }],
])('version %i: %j', (version, record, expected) => {
  expect(migrate(record, version)).toMatchObject(expected);
});

test('a record of the first version keeps how the sidebar was arranged', () => {
  const record = {
    collapsedProjectIds: new Set(['a', 1]),
    sidebarProjectOrder: ['b', null],
    environment: 'production',
  };
  const migrated = migrate(record, 1);
  // Elements that aren't strings, here 1 and null, are dropped one by one and the rest survives.
  // Plain text in place of the collapsed set yields no layout at all.
  expect(migrated.sidebarLayoutByScope).toEqual({ '__legacy__::production': { order: ['b'], collapsed: ['a'] } });
  expect(migrated).not.toHaveProperty('collapsedProjectIds');
  expect(migrate({ collapsedProjectIds: 'a' }, 1).sidebarLayoutByScope).toEqual({});
});

// `toEqual` would notice a leftover key. From version 10 on, the table above expects the model to
// stay.
test('the model that older versions kept is dropped', () => {
  expect(migrate({ defaultModelId: 'm1', fileAutoSave: true }, 9)).toEqual({ fileAutoSave: true });
});
