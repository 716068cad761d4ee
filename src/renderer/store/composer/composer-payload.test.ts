/*
 * Checks two pure steps on the way from composer to message. The first turns attached files into
 * the three lists that a message carries, and must refuse an image still uploading. The second
 * settles which model a composer uses from its scope, the pick and a lock.
 */
import { expect, test } from 'vitest';
import type { AttachedImage } from './composer-file';
import { effectiveComposerModel } from './composer-model-slice';
import { composerPayload } from './composer-payload';

const picture = { id: '1', kind: 'image', name: 'a.png', mimeType: 'image/png', bytes: 1, previewUrl: '' } as const;
const ref = { blob_id: 'blob', name: 'a.png', mime_type: 'image/png', byte_size: 1 };
const paste = (text: string) => ({ id: text, kind: 'paste', name: `paste-${text}`, text }) as const;

test('attachments go to the gateway as files, and to the transcript as what it can show', () => {
  const file = { id: '4', kind: 'ref', name: 'b.txt', path: '/b.txt', size: null, mimeType: 'text/plain' } as const;
  const uploaded: AttachedImage = { ...picture, status: 'uploaded', ref };
  // Only pastes are counted for the transcript: 'Two' is fourth in the list but becomes paste-2,
  // while its file entry keeps its own name. toEqual ignores undefined properties, so the ref's
  // null size, passed on as undefined, needs no mention.
  expect(composerPayload([paste('One'), uploaded, file, paste('Two')])).toEqual({
    files: [
      { kind: 'paste', name: 'paste-One', text: 'One' },
      { kind: 'blob', name: 'a.png', blob_id: 'blob' },
      { kind: 'ref', name: 'b.txt', path: '/b.txt', mime_type: 'text/plain' },
      { kind: 'paste', name: 'paste-Two', text: 'Two' },
    ],
    attachments: [
      { name: 'paste-1', text: 'One' },
      { name: 'b.txt', path: '/b.txt' },
      { name: 'paste-2', text: 'Two' },
    ],
    imageBlobs: [ref],
  });
  expect(() => composerPayload([{ ...picture, status: 'uploading' }])).toThrow('status=uploading');
});

// An undefined pick falls back to the scope's model, whereas null is a pick of its own and stays
// null. Under the lock, a pick outside the set gives null, not the default.
test.each([
  { scope: 'home', pick: undefined, locked: false, model: 'default' },
  { scope: 'thread', pick: undefined, locked: false, model: 'current' },
  { scope: 'thread', pick: null, locked: false, model: null },
  { scope: 'thread', pick: 'picked', locked: false, model: 'picked' },
  { scope: 'home', pick: 'picked', locked: true, model: null },
  { scope: 'home', pick: 'pinnable', locked: true, model: 'pinnable' },
] as const)('the model of a $scope composer with the pick $pick is $model', ({ scope, pick, locked, model }) => {
  expect(effectiveComposerModel(scope, pick, 'default', 'current', locked, new Set(['pinnable']))).toBe(model);
});
