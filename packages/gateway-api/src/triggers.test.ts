/*
 * Checks how each kind of trigger details spreads over the flat members of a parsed trigger.
 */
import { expect, test } from 'vitest';
import { VTriggerSchema } from './triggers';

const ID = '3f1c2b4a-0000-4000-8000-000000000001';
const wire = { id: ID, task_id: ID, kind: 'x', status: 'armed', updated_at: '2026-03-01T10:00:00.000Z' };
/**
 * Each case overrides these nulls with its own `read`, so a member filled by the wrong kind fails
 * the test.
 */
const none = { title: null, note: null, recurrence: null, jobWatch: null, deviceWake: null };

// An unknown recurrence kind invalidates the details as a whole, so even the title 'Tea' reads as
// null.
test.each([
  { details: { kind: 'timer', title: 'Tea', note: 'n' }, read: { title: 'Tea', note: 'n' } },
  { details: { kind: 'timer', title: 'Tea', recurrence: { kind: 'moon' } }, read: {} },
  {
    details: { kind: 'device_online', device_id: ID, note: 'n' },
    read: { note: 'n', deviceWake: { deviceId: ID, deviceSlug: null } },
  },
  {
    details: { kind: 'job_output_advanced', job_handle: 'j', thresholds: {} },
    read: { jobWatch: { jobHandle: 'j', thresholds: {} } },
  },
  { details: { kind: 'from_a_newer_gateway', title: 'Tea' }, read: {} },
])('a trigger with $details', ({ details, read }) => {
  expect(VTriggerSchema.parse({ ...wire, details })).toMatchObject({ ...none, ...read });
});
