import { getDefaultEnvironment } from '@vorn/gateway-api/environments';
import { legacySidebarLayout } from '../sidebar/sidebar-scope';
import { navPersistDefaults, persistedDefaults, type StoredRecord } from './persisted-state';

/** The first step changes version 1 to version 2. */
const steps: readonly ((record: StoredRecord) => StoredRecord)[] = [
  migrateV1ToV2,
  migrateV2ToV3,
  migrateV3ToV4,
  migrateV4ToV5,
  migrateV5ToV6,
  migrateV6ToV7,
  migrateV7ToV8,
  migrateV8ToV9,
  migrateV9ToV10,
];

export const CURRENT_VERSION = steps.length + 1;

/** Brings a record to the current version. One of a later version stays as it is. */
export function migrate(persisted: unknown, fromVersion: number): StoredRecord {
  if (fromVersion < 1 || typeof persisted !== 'object' || persisted === null) return { ...persistedDefaults() };
  return steps.slice(fromVersion - 1).reduce((record, step) => step(record), persisted as StoredRecord);
}

/** The sidebar's arrangement is now saved for each user. */
function migrateV1ToV2({ collapsedProjectIds, sidebarProjectOrder, ...record }: StoredRecord): StoredRecord {
  const environment = typeof record.environment === 'string' ? record.environment : getDefaultEnvironment();
  const layouts = legacySidebarLayout(environment, textsIn(sidebarProjectOrder), textsIn(collapsedProjectIds));
  return { ...record, sidebarLayoutByScope: layouts };
}

function textsIn(members: unknown): string[] {
  const list = members instanceof Set ? [...members] : Array.isArray(members) ? members : [];
  return list.filter((member) => typeof member === 'string');
}

function migrateV2ToV3(record: StoredRecord): StoredRecord {
  return { ...record, lastProjectId: null };
}

function migrateV3ToV4(record: StoredRecord): StoredRecord {
  return { ...record, projectMru: typeof record.lastProjectId === 'string' ? [record.lastProjectId] : [] };
}

function migrateV4ToV5(record: StoredRecord): StoredRecord {
  return { ...record, workspaceScopedTabs: false };
}

function migrateV5ToV6(record: StoredRecord): StoredRecord {
  return { ...record, compactTerminalCalls: false };
}

function migrateV6ToV7(record: StoredRecord): StoredRecord {
  return { ...record, updateCohort: record.updateCohort === 'staging' ? 'staging' : 'prod' };
}

/** Tool calls are now compact for everybody, even for those who had chosen otherwise. */
function migrateV7ToV8(record: StoredRecord): StoredRecord {
  return { ...record, compactTerminalCalls: true };
}

/** Older tabs and panels can't be shown any more. */
function migrateV8ToV9(record: StoredRecord): StoredRecord {
  return { ...record, ...navPersistDefaults() };
}

function migrateV9ToV10({ defaultModelId: _, ...record }: StoredRecord): StoredRecord {
  return record;
}
