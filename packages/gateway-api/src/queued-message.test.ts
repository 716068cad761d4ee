/*
 * Checks how image blocks and queued messages are read when the gateway leaves members out or
 * sends values that this client does not know. Image blocks get a missing kind from their members,
 * while a wrong or unknown kind is refused.
 */
import { expect, test } from 'vitest';
import { ImageBlockSchema } from './message-blocks';
import { QueuedMessageInfoSchema } from './queued-message';

const ID = '3f1c2b4a-0000-4000-8000-000000000001';
const blob = { blob_id: ID, name: 'a.png', mime_type: 'image/png', byte_size: 10, url: '/api/blobs/a' };
const inline = { source: { media_type: 'image/png', data: 'AAAA' } };

// A refused block has no `data`, so `?? null` lets refusals stand in the same table as results.
test.each([
  { name: 'a blob without its kind', block: blob, expected: { kind: 'blob', ...blob } },
  { name: 'an inline image without its kind', block: inline, expected: { kind: 'inline', ...inline } },
  { name: 'a kind that its members belie', block: { kind: 'inline', ...blob }, expected: null },
  { name: 'an unknown kind', block: { kind: 'video', ...inline }, expected: null },
  { name: 'a text', block: 'blob_id', expected: null },
  { name: 'null', block: null, expected: null },
])('an image block: $name', ({ block, expected }) => {
  expect(ImageBlockSchema.safeParse(block).data ?? null).toEqual(expected);
});

// The unknown state falls back to "queued" instead of failing the whole message; absent members
// get their defaults.
test('a queued message reads with defaults', () => {
  expect(QueuedMessageInfoSchema.parse({ id: ID, text: 'Next', state: 'from_a_newer_gateway' })).toEqual({
    id: ID,
    text: 'Next',
    attachments: [],
    images: [],
    extra_task_ids: [],
    extra_todo_ids: [],
    state: 'queued',
    steered_at: null,
    sort_key: 0,
    locked: false,
    updated_at: null,
  });
});
