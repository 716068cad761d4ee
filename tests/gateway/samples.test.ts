/*
 * Signs in as each of two people at a gateway opened with samples, and reads what they have
 * through the client's own list functions and event parser. The lists come first, because the ids
 * in them are what the event loop walks.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { devices } from '@vorn/gateway-api/devices';
import { projects } from '@vorn/gateway-api/projects';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { threads } from '@vorn/gateway-api/threads';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { expect, test } from 'vitest';
import { signIn } from './sign-in';

test.each([0, 1])('person %i begins with work that the client understands', async (person) => {
  const { http } = await signIn(await openGateway({ samples: true }), person);
  const live = await threads.listAll(http);
  const archived = await threads.listArchived(http, 50, 0);
  const children = await Promise.all(live.items.map(({ id }) => threads.listChildren(http, id)));
  const all = [live, archived.parsed, ...children];
  const records = [...all, await projects.listAll(http), await devices.listAll(http), await workspaces.listAll(http)];
  // The zeros are made from the same records, so a failure shows by its position which list
  // dropped something.
  expect(records.map(({ dropped }) => dropped)).toEqual(records.map(() => 0));
  expect(new Set(live.items.map(({ status }) => status))).toEqual(
    new Set(['completed', 'failed', 'cancelled', 'suspended']),
  );
  expect(children.flatMap(({ items }) => items)).toMatchObject([{ kind: 'subagent', agentName: 'scout' }]);

  for (const { id } of all.flatMap(({ items }) => items)) {
    const { events } = await threads.listEvents(http, id, { limit: 200 });
    for (const event of events) {
      const parsed = parseThreadEvent(event);
      // The raw event's own type is the expectation, so an event that the parser rejects or takes
      // for another type fails here, with the event printed.
      expect(parsed, JSON.stringify(event)).toMatchObject({ type: (event as { type: string }).type });
      if (parsed?.type === 'tool.completed') expect(parsed.payload.result_metadata, JSON.stringify(event)).toBeTruthy();
    }
  }
});
