import { expect, test } from 'vitest';
import type { BlobContent } from '../sources';
import { blobRenderState } from './blob-display';

const image = { blobId: 'b', name: 'a.png', mimeType: 'image/png', byteSize: 1, url: '' };
const text = { ...image, mimeType: 'text/plain' };
const unavailable = (reason: string) => ({ doc: { kind: 'unavailable', reason } as const });
const bytes = { kind: 'bytes', objectUrl: 'blob:a', mimeType: 'image/png' } as const;

test.each<[string, Partial<BlobContent>, object]>([
  ['nothing yet', {}, { kind: 'loading' }],
  ['a load under way after a failure', { isLoading: true, hasFailed: true }, { kind: 'loading' }],
  ['a failure', { hasFailed: true }, { reason: 'unavailable' }],
  ['the bytes', { doc: bytes }, { kind: 'image', src: 'blob:a' }],
  ['older bytes after a failure', { doc: bytes, hasFailed: true }, { kind: 'image' }],
  ['a missing file', unavailable('not-found'), { reason: 'not-found' }],
  ['a refused file', unavailable('permission-denied'), { reason: 'unauthorized' }],
  ['anything else', unavailable('too-large'), { reason: 'unavailable' }],
])('an image of which there is %s', (_, content, state) => {
  const nothing = { doc: null, isLoading: false, hasFailed: false };
  expect(blobRenderState({ meta: image, failure: null }, { ...nothing, ...content })).toMatchObject(state);
  expect(blobRenderState({ meta: text, failure: null }, nothing)).toEqual({ kind: 'file', file: text });
});
