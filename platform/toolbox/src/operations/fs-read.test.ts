import { execFileSync } from 'node:child_process';
import { open, rename, stat, truncate, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { attempt, makeFolder, run } from '../fixtures';

interface Text {
  variant: string;
  content: string;
  lines: number;
  line_truncated: boolean;
  next_byte_offset: number | null;
  read_token: string;
}

const read = (folder: string, input: object) => run<Text>('fs.read:3', folder, { path: 'file', ...input });

test('reads the window that is asked for', async () => {
  const folder = await makeFolder({ file: 'one\ntwo\n\nfour\n', open: 'one\ntwo', empty: '' });
  const whole = { start_byte: 0, start_line: 1, line_truncated: false, byte_capped_at: null, next_byte_offset: null };
  const cases: [input: object, expected: object][] = [
    [{}, { content: 'one\ntwo\n\nfour\n', lines: 4 }],
    [{ path: 'open' }, { content: 'one\ntwo', lines: 2 }],
    [{ path: 'empty' }, { content: '', lines: 0 }],
    [{ max_lines: 4 }, { content: 'one\ntwo\n\nfour\n', lines: 4 }],
    [{ max_lines: 3 }, { content: 'one\ntwo\n', lines: 3, next_byte_offset: 9 }],
    [{ max_lines: 0 }, { content: '', lines: 0, next_byte_offset: 0 }],
    [
      { line_offset: 2, max_lines: 1 },
      { content: 'two', lines: 1, start_line: 2, next_byte_offset: 8 },
    ],
    [{ line_offset: 9 }, { content: '', lines: 0, start_line: 9 }],
    [
      { byte_offset: 8, max_lines: 1 },
      { content: '', lines: 1, start_byte: 8, start_line: null, next_byte_offset: 9 },
    ],
    [{ byte_offset: 99 }, { content: '', lines: 0, start_byte: 14, start_line: null }],
    [{ max_bytes: 9 }, { content: 'one\ntwo\n', lines: 3, byte_capped_at: 9, next_byte_offset: 9 }],
    [{ max_bytes: 6 }, { content: 'one', lines: 1, byte_capped_at: 6, next_byte_offset: 4 }],
    [{ max_bytes: 2 }, { content: 'on', lines: 1, line_truncated: true, byte_capped_at: 2, next_byte_offset: 2 }],
    [
      { line_offset: 3, max_bytes: 5 },
      { content: '', lines: 0, start_line: 3, byte_capped_at: 5 },
    ],
  ];
  for (const [input, expected] of cases) {
    const path = join(folder, 'path' in input ? String(input.path) : 'file');
    const result = { variant: 'text', path, ...whole, ...expected, read_token: expect.any(String) };
    expect(await read(folder, input), JSON.stringify(input)).toEqual(result);
  }
});

test('reads the last lines from the end', async () => {
  const folder = await makeFolder({ file: 'one\ntwo\n\nfour\n', open: 'é\nü' });
  const cases: [input: object, expected: object][] = [
    [{ line_offset: -1 }, { content: 'four\n', lines: 1, start_byte: 9 }],
    [{ line_offset: -3 }, { content: 'two\n\nfour\n', lines: 3, start_byte: 4 }],
    [{ line_offset: -99 }, { content: 'one\ntwo\n\nfour\n', lines: 4, start_byte: 0 }],
    [
      { line_offset: -3, max_lines: 2 },
      { content: 'two\n', lines: 2, start_byte: 4, next_byte_offset: 9 },
    ],
    [
      { line_offset: -2, max_bytes: 3 },
      { content: 'ur\n', lines: 1, start_byte: 11, byte_capped_at: 3 },
    ],
    [
      { path: 'open', line_offset: -2, max_bytes: 4 },
      { content: '\nü', lines: 2, start_byte: 2, byte_capped_at: 4 },
    ],
  ];
  for (const [input, expected] of cases) {
    const result = { byte_capped_at: null, next_byte_offset: null, ...expected };
    expect(await read(folder, input), JSON.stringify(input)).toMatchObject({ variant: 'tail', ...result });
  }
});

test('windows put together give the file again, whatever their size', async () => {
  const text = 'añb\n\n€uro 𝒢lyph\r\nlong ééééééé line\n\n\nlast';
  const folder = await makeFolder({ file: text, ended: `${text}\n` });
  for (const path of ['file', 'ended']) {
    for (const limit of [
      { max_lines: 1 },
      { max_lines: 3 },
      ...[1, 2, 3, 5, 8, 13, 21].map((max_bytes) => ({ max_bytes })),
    ]) {
      let joined = '';
      for (let byte_offset: number | null = 0; byte_offset !== null; ) {
        const window: Text = await read(folder, { path, byte_offset, ...limit });
        const border = window.next_byte_offset !== null && !window.line_truncated;
        joined += window.content + (border ? '\n' : '');
        byte_offset = window.next_byte_offset;
      }
      expect(joined, JSON.stringify(limit)).toBe(path === 'file' ? text : `${text}\n`);
    }
  }
});

test('keeps to the ceiling and reaches the end of a huge file', async () => {
  const folder = await makeFolder();
  const file = await open(join(folder, 'file'), 'w');
  await file.write(`${'x'.repeat(99)}\n`.repeat(100_000), 0);
  await file.write('\nlast but one\nlast\n', 3_000_000_000);
  await file.close();
  const ceiling = 8 * 1024 * 1024;
  const start = await read(folder, { max_bytes: ceiling * 4 });
  expect(start).toMatchObject({ lines: 83_886, byte_capped_at: ceiling, next_byte_offset: 8_388_600 });
  const end = await read(folder, { line_offset: -2 });
  expect(end).toMatchObject({ content: 'last but one\nlast\n', start_byte: 3_000_000_001 });
  expect(await read(folder, { byte_offset: 3_000_000_014 })).toMatchObject({ content: 'last\n', lines: 1 });
});

test('reads the end of a log that was emptied while its program wrote on', async () => {
  const folder = await makeFolder({ file: '', disk: '' });
  const file = await open(join(folder, 'file'), 'w');
  await file.write('one\ntwo\nthree\n'.repeat(1000), 1_000_000);
  await file.close();
  await truncate(join(folder, 'disk'), 1_000_000);
  expect(await read(folder, { line_offset: -2 })).toMatchObject({ variant: 'tail', content: 'two\nthree\n' });
  expect(await read(folder, {})).toMatchObject({ variant: 'binary' });
  expect(await read(folder, { path: 'disk', line_offset: -2 })).toMatchObject({ variant: 'binary' });
});

test('keeps every character, and marks bytes that are none', async () => {
  const folder = await makeFolder({ file: '\ufeffbom\r\n', latin: Buffer.from('caf\xe9\n', 'latin1') });
  expect(await read(folder, {})).toMatchObject({ content: '\ufeffbom\r\n' });
  expect(await read(folder, { path: 'latin' })).toMatchObject({ content: 'caf\ufffd\n' });
});

test('describes a binary file, and reads it as text on demand', async () => {
  const png = Buffer.from('\x89PNG\r\n\x1a\n\0\0\0\rIHDR', 'latin1');
  const folder = await makeFolder({ png, pdf: '%PDF-1.4\n', wide: Buffer.from('hi\n', 'utf16le'), notes: 'BMW\n' });
  const { mtimeNs } = await stat(join(folder, 'png'), { bigint: true });
  expect(await read(folder, { path: 'png' })).toEqual({
    variant: 'binary',
    path: join(folder, 'png'),
    size_bytes: 16,
    mime_guess: 'image/png',
    mtime_ns: Number(mtimeNs),
    read_token: expect.any(String),
  });
  expect(await read(folder, { path: 'pdf' })).toMatchObject({ variant: 'binary', mime_guess: 'application/pdf' });
  expect(await read(folder, { path: 'wide' })).toMatchObject({ variant: 'binary', mime_guess: null });
  expect(await read(folder, { path: 'wide', force_text: true })).toMatchObject({ content: 'h\0i\0\n\0' });
  expect(await read(folder, { path: 'notes' })).toMatchObject({ variant: 'text' });
});

test('a read token holds until the file changes, and no longer', async () => {
  const folder = await makeFolder({ file: 'state 0' });
  const file = join(folder, 'file');
  let { read_token } = await read(folder, {});
  expect(await read(folder, { known_read_token: read_token })).toEqual({
    variant: 'unchanged',
    path: file,
    read_token,
  });
  const { atime, mtime } = await stat(file);
  for (let state = 1; state < 10; state++) {
    await writeFile(file, `state ${state}`); // same size and same time as before
    await utimes(file, atime, mtime);
    const changed = await read(folder, { known_read_token: read_token });
    expect(changed).toMatchObject({ variant: 'text', content: `state ${state}` });
    read_token = changed.read_token;
  }
  await writeFile(`${file}.new`, 'state 9');
  await utimes(`${file}.new`, atime, mtime);
  await rename(`${file}.new`, file);
  expect(await read(folder, { known_read_token: read_token })).toMatchObject({ variant: 'text' });
});

test('says what is there when it is no file', async () => {
  const folder = await makeFolder({ 'folder/file': '' });
  expect(await read(folder, { path: 'missing' })).toEqual({ variant: 'not_found' });
  expect(await read(folder, { path: 'folder/file/below' })).toEqual({ variant: 'not_found' });
  expect(await read(folder, { path: 'folder' })).toEqual({ variant: 'not_a_file' });
  if (process.platform !== 'win32') {
    execFileSync('mkfifo', [join(folder, 'pipe')]); // opening a pipe would wait for a writer
    expect(await read(folder, { path: 'pipe' })).toEqual({ variant: 'not_a_file' });
    await attempt('fs.read:3', folder, { path: '/proc/kmsg' }); // claims to be a regular file, but may never end
  }
  const both = await attempt('fs.read:3', folder, { path: 'folder/file', byte_offset: 0, line_offset: 1 });
  expect(both).toMatchObject({ error: { code: 'invalid_input' } });
});
