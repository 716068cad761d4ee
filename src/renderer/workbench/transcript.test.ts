/*
 * Checks that the transcript doesn't show a message twice when streamed pieces and the finished
 * message, sharing one event id, arrive interleaved.
 */
import { parseThreadEvent, type ThreadEvent } from '@vorn/gateway-api/thread-events';
import { expect, test } from 'vitest';
import { Transcript } from './transcript';

const ID = '3f1c2b4a-0000-4000-8000-000000000001';

test('a piece of text that arrives after the finished message adds nothing', () => {
  const transcript = new Transcript();
  const message = parseThreadEvent({
    type: 'agent.message',
    durable: true,
    event_id: ID,
    seq: 1,
    schema_version: 1,
    timestamp: '2026-01-02T03:04:05.000Z',
    provenance: { actor: 'agent' },
    payload: { text: 'All done.', tokens: { input: 1, output: 1 } },
  }) as ThreadEvent & { durable: true };
  transcript.signal({ type: 'task.stream', durable: false, event_id: ID, chunk: 'All ' });
  // Replaces the streamed 'All ' with the finished text and settles the id.
  transcript.add(message);
  // Dropped because the id is settled; otherwise a second line, 'done.', would follow the message.
  transcript.signal({ type: 'task.stream', durable: false, event_id: ID, chunk: 'done.' });
  expect(transcript.lines).toEqual([{ id: ID, from: 'Agent', text: 'All done.' }]);
});
