/*
 * Tests the file providers that the renderer uses to show files, with the same expectations for
 * local files and for a device behind the gateway. The helper writes the files, builds references
 * to them and picks the provider that fits such a reference. The tests then read, list and search
 * through that provider alone, so they hold for both ways.
 */
import { join } from 'node:path';
import { readFileBytes } from '@vorn/main/local-files/read-file-bytes';
import { providerOf } from '@vorn/renderer/store/files/providers/provider-of';
import { fileRef } from '@vorn/renderer/store/files/resource-ref';
import { describe, expect, test, vi } from 'vitest';
import { openDevice } from './open-device';

const PNG = Buffer.from('89504e470d0a1a0a00ff', 'hex');
/**
 * One line more than a single read returns, so that a second read is needed.
 */
const lines = Array.from({ length: 5001 }, (_, index) => `line ${index + 1}`);

describe.each(['this machine', 'the gateway'] as const)('through %s', (reads) => {
  async function open(files: Record<string, string | Buffer>) {
    // Puts the real function for reading bytes under the global name, as there is no desktop app
    // around the test.
    vi.stubGlobal('desktopBridge', { readFileBytes });
    const { deviceId, workdir } = await openDevice(reads, files);
    // A reference without a device id stands for this machine. The path is absolute in both cases.
    const refTo = (path: string) => fileRef(reads === 'this machine' ? null : deviceId, join(workdir, path));
    const provider = providerOf(refTo(''));
    return { provider, refTo };
  }

  test('each kind of file is read as far as it can be shown', async () => {
    const { provider, refTo } = await open({
      'long.txt': lines.join('\n'),
      'photo.PNG': PNG,
      'no-ending': PNG,
      'a.svg': '<svg/>',
      'a.pdf': '%PDF-1.4\n\u0000',
      'a.bin': Buffer.from([0, 1, 2]),
      'folder/x': '',
    });
    const read = async (path: string, options = {}) => {
      const outcome = await provider.read(refTo(path), options);
      // Replaces the blob by its size and type, which toEqual can compare directly.
      return { ...outcome, ...('blob' in outcome && { blob: [outcome.blob.size, outcome.blob.type] }) };
    };
    const token = expect.any(String);
    const long = { kind: 'text', byteCappedAt: null, lineTruncated: false, token };
    // The text ends without the last line break, so the next offset is its length plus one. Length
    // and bytes agree because the lines are plain ASCII.
    const first = lines.slice(0, 5000).join('\n');
    expect(await read('long.txt')).toEqual({ ...long, content: first, lines: 5000, nextByteOffset: first.length + 1 });
    expect(await read('long.txt', { byteOffset: first.length + 1 })).toEqual({
      ...long,
      content: 'line 5001',
      lines: 1,
      nextByteOffset: null,
    });
    expect(await read('photo.PNG')).toEqual({ kind: 'bytes', mimeType: 'image/png', blob: [10, 'image/png'], token });
    // There is no ending to go by, so the kind must come from the content.
    expect(await read('no-ending')).toMatchObject({ kind: 'bytes', mimeType: 'image/png' });
    // An SVG is text, but it has to arrive as an image with its own type.
    expect(await read('a.svg')).toMatchObject({ mimeType: 'image/svg+xml', blob: [6, 'image/svg+xml'] });
    expect(await read('a.pdf')).toMatchObject({ mimeType: 'application/pdf' });
    // Bytes of no known kind are not shown, and just their description is returned.
    expect(await read('a.bin')).toMatchObject({ kind: 'meta', sizeBytes: 3 });
    expect(await read('folder')).toEqual({ kind: 'unavailable', reason: 'not-a-file' });
    expect(await read('folder.png')).toEqual({ kind: 'unavailable', reason: 'not-found' });
    // Takes one file of each way of reading, since text and bytes must both honour the token.
    for (const path of ['long.txt', 'photo.PNG', 'a.pdf']) {
      const { token: ifNoneMatch } = (await read(path)) as { token?: string };
      expect(await read(path, { ifNoneMatch })).toEqual({ kind: 'unchanged', token: ifNoneMatch });
    }
  });

  test('a folder lists its own entries, and is searched with all below it', async () => {
    const { provider, refTo } = await open({
      '.git/HEAD': '',
      '.env': '',
      'src/Main[1].ts': '',
      'src/deep/main.css': '',
      'built/main.js': '',
      '.gitignore': 'built',
      'empty/x': '',
    });
    const listed = await provider.list(refTo(''));
    expect(listed).toMatchObject({ kind: 'page', cursor: null });
    // If no page came back the list is empty, and the comparison below fails instead of the types.
    const names = listed.kind === 'page' ? listed.entries.map(({ name, kind }) => `${name} ${kind}`) : [];
    // Hidden files are shown, but .git is left out, and so is built, which .gitignore names. The
    // entries of subfolders don't appear.
    expect(names.toSorted()).toEqual(['.env file', '.gitignore file', 'empty directory', 'src directory']);
    const find = async (query: string, limit = 9) => provider.search?.(refTo(''), query, { limit });
    const css = { path: 'src/deep/main.css', kind: 'file' };
    const ts = { path: 'src/Main[1].ts', kind: 'file' };
    // Upper and lower case are treated alike, and the order of the hits is left open.
    expect(await find('MAIN')).toEqual({ kind: 'results', hits: expect.arrayContaining([css, ts]), truncated: false });
    // The bracket is searched for as it stands. Read as a pattern it would be an unfinished set of
    // characters.
    expect(await find('n[1')).toEqual({ kind: 'results', hits: [ts], truncated: false });
    expect(await find('HEAD')).toEqual({ kind: 'results', hits: [], truncated: false });
    // Two files match, so a limit of one must also report that something was left out.
    expect(await find('main', 1)).toMatchObject({ hits: { length: 1 }, truncated: true });
    expect(await provider.list(refTo('.env'))).toEqual({ kind: 'unavailable', reason: 'not-a-directory' });
  });
});
