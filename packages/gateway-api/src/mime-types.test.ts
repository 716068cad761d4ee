/*
 * Checks what is concluded from a file's name or type, mostly at the edges of the patterns.
 */
import { expect, test } from 'vitest';
import { blobIconKind, isHeic, mimeFromImageExtension } from './mime-types';

// Only types that need converting are known, hence null for PNG; "constructor" finds nothing
// because the table is a Map, not a plain object.
test.each([
  ['Photo.HEIC', 'image/heic'],
  ['logo.v2.svg', 'image/svg+xml'],
  ['photo.png', null],
  ['svg', null],
  ['name.svg.', null],
  ['x.constructor', null],
])('the name %s tells the type %s', (name, mime) => {
  expect(mimeFromImageExtension(name)).toBe(mime);
});

// The pattern is anchored, so parameters after the type prevent a match.
test.each([
  ['image/HEIF-sequence', true],
  ['image/heic; q=1', false],
])('%s is HEIC: %s', (mime, expected) => {
  expect(isHeic(mime)).toBe(expected);
});

test.each([
  ['image/svg+xml', 'image'],
  ['application/json', 'text'],
  ['application/x-tar', 'archive'],
  ['application/gzip', 'archive'],
  ['application/pdf', 'file'],
])('%s shows as %s', (mime, kind) => {
  expect(blobIconKind(mime)).toBe(kind);
});
