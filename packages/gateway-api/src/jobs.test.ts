/*
 * Feeds prepared bytes to `jobs.streamOutputFrames` and checks the frames that come out. How the
 * bytes are cut must not matter, a finished line must not wait for what follows it, and a bad line
 * or a lost connection must reach the reader as an error.
 */
import { expect, test } from 'vitest';
import { jobs } from './jobs';
import { createRecordingHttp } from './recording-http';

/**
 * Offsets count UTF-8 bytes, not characters: "größer" and its line feed take 9, so 1024 leads to
 * 1033, and the rocket takes 4, which gives 1037.
 */
const frames = [
  { offset: 1024, text: 'größer\n' },
  { offset: 1033, text: '🚀' },
  { offset: 1037, text: '' },
];
const lines = frames.map((frame) => JSON.stringify(frame)).join('\n');

/**
 * Cuts the encoded bytes, not the string, so that small pieces also split "ö" and the rocket in
 * the middle.
 */
function inPieces(text: string, size: number) {
  const bytes = new TextEncoder().encode(text);
  return Array.from({ length: Math.ceil(bytes.length / size) }, (_, i) => bytes.subarray(i * size, (i + 1) * size));
}

test.each([
  { name: 'byte by byte', body: inPieces(lines, 1) },
  { name: 'in pieces of seven bytes, with a final line feed', body: inPieces(`${lines}\n`, 7) },
  { name: 'at once', body: inPieces(lines, 10_000) },
])('output that arrives $name is read frame by frame', async ({ body }) => {
  const { http, calls } = createRecordingHttp(body);
  const read = [];
  for await (const frame of jobs.streamOutputFrames(http, 'job-1', { offset: 1024 })) read.push(frame);
  expect(read).toEqual(frames);
  expect(calls).toEqual([{ method: 'GET', path: '/api/jobs/job-1/output?format=ndjson&offset=1024' }]);
});

test('a frame is there as soon as its line is', async () => {
  const { http } = createRecordingHttp(
    (function* () {
      // The last line never ends, so it yields no frame and the error comes in its place.
      yield* inPieces(`${lines}\n{"offset"`, 10_000);
      throw new Error('connection lost');
    })(),
  );
  const output = jobs.streamOutputFrames(http, 'job-1');
  for (const value of frames) await expect(output.next()).resolves.toEqual({ value, done: false });
  await expect(output.next()).rejects.toThrow('connection lost');
});

// The first breaks the schema's minimum offset, the others fail in `JSON.parse`; an empty line is
// not skipped.
test.each(['{"offset":-1,"text":""}', 'no json', '\n'])('the line %j ends the output with an error', async (line) => {
  const { http } = createRecordingHttp(inPieces(`${line}\n`, 10_000));
  await expect(jobs.streamOutputFrames(http, 'job-1').next()).rejects.toThrow();
});

// Takes half a minute if the whole frame is searched again at each new piece.
test('a frame may be many megabytes long', async () => {
  const frame = { offset: 0, text: 'x'.repeat(16_000_000) };
  // About 977 pieces without a single line feed.
  const { http } = createRecordingHttp(inPieces(JSON.stringify(frame), 16_384));
  const { value } = await jobs.streamOutputFrames(http, 'job-1').next();
  expect(value?.text.length).toBe(frame.text.length);
});
