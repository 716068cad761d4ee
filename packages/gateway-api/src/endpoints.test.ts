/*
 * Calls the endpoint functions with ids that would climb out of their path, and checks the paths
 * that a recording `HttpPort` noted.
 */
import { expect, test, vi } from 'vitest';
import { asks } from './asks';
import { automations } from './automations';
import { blobs } from './blobs';
import { dashboard } from './briefing';
import { devices } from './devices';
import { goals } from './goals';
import type { HttpPort } from './http-port';
import { integrations } from './integrations';
import { jobs } from './jobs';
import { memoryNotes } from './memory-notes';
import { notifications } from './notifications';
import { projects } from './projects';
import { prompts } from './prompts';
import { createRecordingHttp } from './recording-http';
import { threads } from './threads';
import { triggers } from './triggers';
import { workspaces } from './workspaces';

const modules = [
  asks,
  automations,
  blobs,
  dashboard,
  devices,
  goals,
  integrations,
  jobs,
  memoryNotes,
  notifications,
  projects,
  prompts,
  threads,
  triggers,
  workspaces,
];
type Endpoint = (http: HttpPort, ...ids: string[]) => Promise<unknown> | AsyncGenerator;

test('no id leads a call to another endpoint', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { http, calls } = createRecordingHttp();
  const endpoints = modules.flatMap((module) => Object.values<unknown>(module));
  // The modules also hold members that are no functions, such as the schema in `devices`.
  for (const endpoint of endpoints.filter((member) => typeof member === 'function') as Endpoint[]) {
    for (const id of ['..', '../session', '/../../session']) {
      const result = endpoint(http, id, id, id);
      // An async generator runs nothing until its first `next()`, so without it no request would
      // be made.
      await ('next' in result ? result.next() : result).catch(() => {}); // most refuse the id, or the reply
    }
  }
  // The URL parser resolves dot segments: "/api/goals/../cancel" becomes "/api/cancel" and so
  // differs from the path as sent.
  const strayed = calls.filter(({ path }) => new URL(path, 'https://x').pathname !== path.replace(/\?.*/, ''));
  expect(strayed).toEqual([]);
  // Without enough recorded calls, the empty list above would prove nothing.
  expect(calls.length).toBeGreaterThan(endpoints.length);
});
