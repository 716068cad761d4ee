import { expect, test } from 'vitest';
import { EMPTY_SNAPSHOT, type ResourceSnapshot } from '../../store/files/file-store';
import type { UnavailableReason } from '../../store/files/outcomes';
import { blobRenderState } from './blob-display';

const image = { blobId: 'b', name: 'a.png', mimeType: 'image/png', byteSize: 1, url: '' };
const text = { ...image, mimeType: 'text/plain' };
const unavailable = (reason: UnavailableReason) => ({ doc: { kind: 'unavailable', reason } as const });
const bytes = { kind: 'bytes', objectUrl: 'blob:a', mimeType: 'image/png', blob: new Blob(), token: 'b' } as const;

test.each<[string, Partial<ResourceSnapshot>, object]>([
  ['nothing yet', {}, { kind: 'loading' }],
  ['a load under way after a failure', { status: 'loading', failure: 'unreachable' }, { kind: 'loading' }],
  ['a failure', { failure: 'unreachable' }, { reason: 'unavailable' }],
  ['the bytes', { doc: bytes }, { kind: 'image', src: 'blob:a' }],
  ['older bytes after a failure', { doc: bytes, failure: 'unreachable' }, { kind: 'image' }],
  ['a missing file', unavailable('not-found'), { reason: 'not-found' }],
  ['a refused file', unavailable('permission-denied'), { reason: 'unauthorized' }],
  ['anything else', unavailable('too-large'), { reason: 'unavailable' }],
])('an image of which there is %s', (_, content, state) => {
  expect(blobRenderState({ meta: image, failure: null }, { ...EMPTY_SNAPSHOT, ...content })).toMatchObject(state);
  expect(blobRenderState({ meta: text, failure: null }, EMPTY_SNAPSHOT)).toEqual({ kind: 'file', file: text });
});
