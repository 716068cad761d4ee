import { jobs, type VJob } from '@vorn/gateway-api/jobs';
import { expect, test } from 'vitest';
import { createTestStore } from '../store/test-store';
import {
  historyJobsForWorkspace,
  runningJobsForWorkspace,
  selectJobById,
  selectJobForToolUseId,
  selectRunningJobCountForThread,
} from './jobs-slice';

const THREAD = '00000000-0000-4000-8000-000000000000';

function wireJob(number: number, status = 'running', times: { started?: string; ended?: string } = {}, tool = 'bash') {
  return {
    id: THREAD.slice(0, -1) + number,
    handle: String(number),
    tool_use_id: `use-${number}`,
    origin_task_id: THREAD,
    status,
    inner: { tool_name: tool, args: {}, is_error: false },
    created_at: '2025-01-01T05:00:00Z',
    started_at: times.started ?? null,
    ended_at: times.ended ?? null,
    updated_at: '2025-01-01T06:00:00Z',
  };
}

const job = (...args: Parameters<typeof wireJob>) => jobs.VJobSchema.parse(wireJob(...args));
const handles = (rows: readonly VJob[]) => rows.map(({ handle }) => handle).join(' ');

test('knows the jobs of threads and automations, each list adding to the others', async () => {
  const { store, calls, errors, events } = createTestStore({
    answer({ path }) {
      if (path.includes('refused')) throw new Error('refused');
      if (path.endsWith('/cancel')) return { job: wireJob(2, 'cancelled') };
      return { jobs: [wireJob(path.includes('automation') ? 1 : 2)] };
    },
  });
  const { fetchJobsForThreads, fetchJobsForAutomation, cancelJob, resetJobsRuntime } = store.getState();
  await fetchJobsForAutomation('nightly');
  await fetchJobsForThreads([THREAD, 'refused']);
  await cancelJob('some');
  await cancelJob('refused');
  expect(calls.map(({ path }) => path)).toEqual([
    '/api/jobs?automation_id=nightly',
    `/api/jobs?task_id=${THREAD}`,
    '/api/jobs?task_id=refused',
    '/api/jobs/some/cancel',
    '/api/jobs/refused/cancel',
  ]);
  expect(errors.map(({ label }) => label)).toEqual(['fetchJobs thread:refused']);
  expect(events).toMatchObject([{ name: 'opFailed', op: 'cancelJob', message: 'Failed to cancel job' }]);

  const state = store.getState();
  expect(selectJobById(job(2).id)(state)?.status).toBe('cancelled');
  expect(selectJobForToolUseId('use-1')(state)?.handle).toBe('1');
  expect(selectJobForToolUseId('use-3')(state)).toBeUndefined();
  expect(selectRunningJobCountForThread(THREAD)(state)).toBe(1);
  resetJobsRuntime();
  expect(selectJobForToolUseId('use-1')(store.getState())).toBeUndefined();
});

test("a workspace's commands: those that run by their start, the others by their end", () => {
  const rows = [
    job(1),
    job(2, 'running', { started: '2025-01-01T07:00:00Z' }),
    job(3, 'pending'),
    job(4, 'completed', { ended: '2025-01-01T05:30:00Z' }),
    job(5, 'from a newer gateway'),
    job(6, 'running', {}, 'fs_read'),
  ];
  expect(handles(runningJobsForWorkspace(rows, new Set([THREAD])))).toBe('2 1 3');
  expect(handles(historyJobsForWorkspace(rows, new Set([THREAD])))).toBe('5 4');
  expect(runningJobsForWorkspace(rows, new Set(['another']))).toEqual([]);
});

test('holds the output of a job for as long as somebody looks', async () => {
  const lines = '{"offset":0,"text":"one\\n"}\n{"offset":4,"text":"two\\n"}\n';
  const { store, clock, errors } = createTestStore({
    answer({ path }) {
      if (path.includes('lost')) throw new Error('lost');
      return path.includes('offset') ? [] : [new TextEncoder().encode(lines)];
    },
  });
  const { subscribeJobOutput, unsubscribeJobOutput } = store.getState();
  subscribeJobOutput('job');
  subscribeJobOutput('lost');
  const outputs = async () => {
    await clock.advanceAsync(16);
    return [...store.getState().jobOutputs];
  };
  await expect.poll(outputs).toEqual([
    ['job', 'one\ntwo\n'],
    ['lost', ''],
  ]);
  expect(errors.map(({ label }) => label)).toEqual(['subscribeJobOutput']);
  unsubscribeJobOutput('job');
  expect([...store.getState().jobOutputs.keys()]).toEqual(['lost']);
});
