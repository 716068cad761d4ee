/*
 * Checks operations on a device's files and repositories end to end, against real folders on the
 * disk. The larger group runs twice, once for each value handed to openDevice, and expects the
 * same answers both ways. A test gets a fresh device and folder, changes files either through the
 * operations or directly with Node and git, and compares the answers. Read tokens link the steps:
 * one handed out by a write or read is later offered back to learn whether the file has changed.
 * The tests after the group use the gateway alone, and cover raw bytes, the catalogue and
 * failures.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { send } from '@vorn/gateway/test-client';
import { operationKeys } from '@vorn/toolbox/engine';
import { git as commandLine } from '@vorn/toolbox/fixtures';
import { classifyDeviceFsError } from '@vorn/toolbox-protocol/device-failure';
import { deviceOpsPlatform } from '@vorn/toolbox-protocol/device-ops-platform';
import { fsDelete, fsList, fsMkdir, fsRead, fsRename, fsSearch, fsStat, fsWrite } from '@vorn/toolbox-protocol/files';
import { git } from '@vorn/toolbox-protocol/git';
import { catalogue } from '@vorn/toolbox-protocol/operations/catalogue';
import { fsFetchRaw } from '@vorn/toolbox-protocol/raw-file';
import { describe, expect, test } from 'vitest';
import { openDevice } from './open-device';

// The value goes straight to openDevice, so both runs share their expectations and a difference
// between the two ways fails one of them.
describe.each(['this machine', 'the gateway'] as const)('through %s', (reads) => {
  test('a file is written, found, read, moved and deleted', async () => {
    // The steps below build on each other: the token from the write serves the reads, and the
    // moves empty notes before done is deleted.
    const { deviceId, workdir } = await openDevice(reads);
    const path = 'notes/a.md';
    const written = await fsWrite(deviceId, { path, content: 'one\ntwo\n' });
    // The content has two lines of three letters and a line break each, hence 8 bytes. The answer
    // gives the full path although the request was relative.
    expect(written).toEqual({
      variant: 'written',
      path: join(workdir, path),
      bytes: 8,
      lines: 2,
      readToken: expect.any(String),
    });
    const { readToken } = written as { readToken: string };

    // With room for one entry the listing stops at the folder, and the cursor is the path of the
    // last entry given.
    expect(await fsList(deviceId, { path: '.', maxEntries: 1 })).toEqual({
      variant: 'entries',
      entries: [
        {
          path: 'notes',
          fileType: 'directory',
          isSymlink: false,
          sizeBytes: expect.any(Number),
          mtimeNs: expect.any(Number),
        },
      ],
      nextCursor: 'notes',
    });
    // Going on after the cursor reaches the file inside notes, so a listing goes into subfolders
    // unless recursive is set to false.
    expect(await fsList(deviceId, { path: '.', cursor: 'notes' })).toMatchObject({ entries: [{ path }] });
    // The pattern has no folder in it and still finds a file one level down.
    expect(await fsSearch(deviceId, { path: '.', pattern: '*.md', maxEntries: 5 })).toEqual({
      variant: 'entries',
      entries: [{ path, fileType: 'file' }],
      truncated: false,
    });
    // The token is the one the write returned, so a caller can notice a change without reading the
    // content.
    expect(await fsStat(deviceId, { path, sniff: true })).toMatchObject({
      path: join(workdir, path),
      fileType: 'file',
      sizeBytes: 8,
      readToken,
      sniff: { kind: 'text', mimeGuess: null },
    });
    // The line comes without its line break, but the offset counts it: "one" and the break make 4
    // bytes, so the next read begins at "two".
    expect(await fsRead(deviceId, { path, maxLines: 1 })).toMatchObject({
      variant: 'text',
      content: 'one',
      lines: 1,
      startLine: 1,
      nextByteOffset: 4,
      readToken,
    });
    // A negative offset counts lines from the end, and here the final line break is kept.
    expect(await fsRead(deviceId, { path, lineOffset: -1 })).toMatchObject({ variant: 'tail', content: 'two\n' });
    // Offering the current token brings back no content, just the word that nothing has changed.
    expect(await fsRead(deviceId, { path, knownReadToken: readToken })).toMatchObject({
      variant: 'unchanged',
      readToken,
    });

    expect(await fsMkdir(deviceId, { path: 'done' })).toMatchObject({ variant: 'created' });
    // A folder that already exists is an ordinary answer and not a rejection, so callers must look
    // at the variant.
    expect(await fsMkdir(deviceId, { path: 'notes' })).toEqual({ variant: 'already_exists' });
    const move = { source: path, destination: 'done/a.md' };
    expect(await fsRename(deviceId, move)).toMatchObject({ variant: 'renamed' });
    // The destination is new, so it is the missing source that gives this answer: the file has
    // moved away already.
    expect(await fsRename(deviceId, { ...move, destination: 'b.md' })).toEqual({ variant: 'not_found' });
    expect(await fsRead(deviceId, { path })).toEqual({ variant: 'not_found' });
    expect(await fsRead(deviceId, { path: 'done' })).toEqual({ variant: 'not_a_file' });
    // The moved file lies in done, so deleting needs the recursive option. The refusal must leave
    // the folder there for the next call.
    expect(await fsDelete(deviceId, { path: 'done' })).toEqual({ variant: 'not_empty' });
    expect(await fsDelete(deviceId, { path: 'done', recursive: true })).toMatchObject({ wasDir: true });
  });

  test('what another program wrote meanwhile is kept', async () => {
    const { deviceId, workdir } = await openDevice(reads, { 'a.md': 'mine' });
    const path = 'a.md';
    const read = await fsRead(deviceId, { path });
    const expectedReadToken = read.variant === 'text' ? (read.readToken ?? '') : '';
    // Writes past the operations, as another program would, so the token taken above no longer
    // fits the file.
    await writeFile(join(workdir, path), 'its');
    const refused = await fsWrite(deviceId, { path, content: 'mine again', expectedReadToken });
    const now = await fsRead(deviceId, { path });
    expect(now).toMatchObject({ variant: 'text', content: 'its' });
    // The refusal carries the token of the present content, the same one a fresh read gives. If
    // that read had failed, the expected value would be false and the comparison would fail.
    expect(refused).toEqual({ variant: 'stale_read', currentToken: now.variant === 'text' && now.readToken });
    // Leaving out the token does not force the write: an existing file can't be replaced by a
    // caller who shows no sign of having read it.
    expect(await fsWrite(deviceId, { path, content: 'unread' })).toMatchObject({ variant: 'stale_read' });
    // Reads the disk directly, so that the proof doesn't depend on the operations being tested.
    expect(await readFile(join(workdir, path), 'utf8')).toBe('its');
  });

  test('names that mean something elsewhere are names like all others', async () => {
    // Each name would be changed or misread by some careless step: taken for an option, split at
    // the line break, decoded from 50%41 to 50A, cut at # or ?, trimmed, expanded as a pattern, or
    // mistaken for the parent folder.
    const names = ['-rf', 'a\nb', '50%41', '#1?x=1', ' spaced ', '"*"', '..a'];
    // Each file contains its own name, so reading the wrong file shows up in the content.
    const { deviceId, workdir } = await openDevice(reads, Object.fromEntries(names.map((name) => [name, name])));
    await mkdir(join(workdir, 'kept'));
    const listing = await fsList(deviceId, { path: '.', recursive: false, includeHidden: true });
    const listed = listing.variant === 'entries' ? listing.entries.map(({ path }) => path) : [];
    // Both sides are sorted because the order of the listing is not what is tested here.
    expect(listed.toSorted()).toEqual([...names, 'kept'].toSorted());
    for (const path of names) {
      expect(await fsRead(deviceId, { path })).toMatchObject({ content: path });
      // The raw bytes are fetched by a separate operation, so the names have to survive that way
      // too.
      const raw = await fsFetchRaw(deviceId, { path });
      expect(raw.variant === 'bytes' && (await raw.blob.text())).toBe(path);
      // The name is now also part of a destination, which must be taken as literally as a source.
      expect(await fsRename(deviceId, { source: path, destination: `kept/${path}` })).toMatchObject({
        variant: 'renamed',
      });
    }
  });

  test('a file whose name is no text is read and gets a better one', async () => {
    const { deviceId, workdir } = await openDevice(reads);
    // The byte 0xc3 opens a two-byte character in UTF-8, and nothing follows it here, so the name
    // is not valid text. A Buffer is needed because a JavaScript string would be encoded as valid
    // UTF-8.
    await writeFile(Buffer.concat([Buffer.from(`${workdir}/caf`), Buffer.of(0xc3)]), 'coffee');
    const listing = await fsList(deviceId, { path: '.' });
    // Takes the path as the listing spells it, since the test can't write the real name as a
    // string. Reading and renaming must accept that spelling.
    const path = (listing.variant === 'entries' && listing.entries[0]?.path) || '';
    expect(await fsRead(deviceId, { path })).toMatchObject({ content: 'coffee' });
    // Raw fetching does not take such a path. The rejection is turned into its class, so a call
    // that succeeded would fail the comparison.
    expect(await fsFetchRaw(deviceId, { path }).catch(classifyDeviceFsError)).toBe('unsupported');
    expect(await fsRename(deviceId, { source: path, destination: 'café' })).toMatchObject({ variant: 'renamed' });
    expect(await fsRead(deviceId, { path: 'café' })).toMatchObject({ content: 'coffee' });
  });

  test('a repository tells of its state, its changes and its history', async () => {
    const { deviceId, workdir: path } = await openDevice(reads, { 'a.txt': 'one\n', 'b.txt': 'two\n' });
    // Asked before init, because a plain folder must be answered with a variant and not a
    // rejection.
    expect(await git.state(deviceId, { path })).toEqual({ variant: 'not_a_repo' });
    // Naming the branch keeps the expectations below independent of the default branch set up on
    // the machine.
    commandLine(path, 'init', '-b', 'main');
    commandLine(path, 'add', '.');
    commandLine(path, 'commit', '-m', 'Begin\n\nWith two files.');
    // The new name begins with a dash, so the double dash is needed to keep git from reading it as
    // an option.
    commandLine(path, 'mv', '--', 'a.txt', '-a.txt');
    await writeFile(join(path, 'b.txt'), 'three\n');
    await writeFile(join(path, 'c.txt'), '');

    const oid = commandLine(path, 'rev-parse', 'HEAD').trim();
    // These fields are shared by the state and the working tree, which must agree on them.
    const known = { root: path, headOid: oid, branch: 'main', upstream: null, inProgress: null };
    // One change of each sort was made above: the rename is staged, b.txt is modified but not
    // staged, and c.txt is untracked.
    expect(await git.state(deviceId, { path })).toEqual({
      variant: 'state',
      ...known,
      stagedCount: 1,
      unstagedCount: 1,
      untrackedCount: 1,
    });
    // Asking for one path leaves the other two changes out. Replacing "two" by "three" counts as
    // one addition and one deletion.
    expect(await git.workingTree(deviceId, { path, paths: ['b.txt'] })).toEqual({
      variant: 'working_tree',
      ...known,
      truncatedAt: null,
      entries: [
        {
          path: 'b.txt',
          staged: null,
          unstaged: 'modified',
          origPath: null,
          additions: 1,
          deletions: 1,
          binary: false,
          patch: expect.stringContaining('-two\n+three\n'),
          patchOmitted: false,
        },
      ],
    });
    // A budget of no bytes for patches must not hide entries: the rename still tells its old path,
    // and the untracked file is listed.
    expect(await git.workingTree(deviceId, { path, patchBudgetBytes: 0 })).toMatchObject({
      entries: expect.arrayContaining([
        expect.objectContaining({ path: '-a.txt', staged: 'renamed', origPath: 'a.txt' }),
        expect.objectContaining({ path: 'c.txt', unstaged: 'untracked' }),
      ]),
    });
    const commit = {
      oid,
      parents: [],
      authorName: 'Ada',
      authorEmail: 'ada@example.com',
      authoredAt: expect.any(String),
      committedAt: expect.any(String),
      subject: 'Begin',
    };
    // The limit equals the number of commits, so a full page must still recognise the end and give
    // no cursor.
    expect(await git.logPage(deviceId, { path, limit: 1 })).toEqual({
      variant: 'page',
      root: path,
      headOid: oid,
      tips: [{ name: 'main', oid }],
      commits: [
        {
          ...commit,
          refs: [
            { name: 'HEAD', kind: 'head' },
            { name: 'main', kind: 'local_branch' },
          ],
        },
      ],
      nextCursor: null,
    });
    // Without a starting revision the commit is compared with what came before it. This one has no
    // parent, so fromOid is null and its file counts as added.
    expect(await git.diff(deviceId, { path, to: 'HEAD', paths: ['a.txt'] })).toMatchObject({
      fromOid: null,
      toOid: oid,
      entries: [{ path: 'a.txt', kind: 'added', additions: 1, patch: expect.stringContaining('+one\n') }],
    });
    // Git would take this text for an option that writes to a file. It has to be treated as the
    // name of a revision, and none is called so.
    expect(await git.diff(deviceId, { path, to: 'HEAD', from: '--output=x' })).toEqual({
      variant: 'unknown_rev',
      which: 'from',
    });
    // An unknown id is reported beside the commits found instead of failing the whole request. The
    // message keeps its body and final line break, while subject holds the first line.
    expect(await git.commitInfo(deviceId, { path, oids: [oid, 'abcdef1'] })).toEqual({
      variant: 'commit_info',
      root: path,
      commits: [{ ...commit, message: 'Begin\n\nWith two files.\n', messageTruncated: false }],
      unknown: ['abcdef1'],
      omitted: [],
    });
    // Without an oid the file comes from the last commit, not from the folder: a.txt is found
    // although it was renamed, and c.txt is not, although it lies there. The answers keep the
    // order of the request.
    const files = [{ file: 'a.txt' }, { file: 'a.txt', oid }, { file: 'c.txt' }, { file: 'a.txt', oid: 'abcdef1' }];
    expect(await git.showFile(deviceId, { path, files })).toMatchObject({
      entries: [
        { variant: 'file', content: 'one\n' },
        { variant: 'file', content: 'one\n' },
        { variant: 'not_found' },
        { variant: 'unknown_commit' },
      ],
    });
  });
});

test('the bytes of a file come with their kind, and once only', async () => {
  // The bytes 00 and ff at the end would not survive being handled as text, since ff never occurs
  // in UTF-8.
  const png = Buffer.from('89504e470d0a1a0a00ff', 'hex');
  const { deviceId } = await openDevice('the gateway', { 'a.png': png });
  const first = await fsFetchRaw(deviceId, { path: 'a.png' });
  // Narrows the type for the lines below, and names the unexpected variant if the test fails here.
  if (first.variant !== 'bytes') throw new Error(first.variant);
  expect({ type: first.mimeType, bytes: Buffer.from(await first.blob.arrayBuffer()) }).toEqual({
    type: 'image/png',
    bytes: png,
  });
  const stat = await fsStat(deviceId, { path: 'a.png' });
  expect(stat).toMatchObject({ readToken: first.readToken });
  // The token fits, so the bytes are not sent a second time.
  expect(await fsFetchRaw(deviceId, { path: 'a.png', knownReadToken: first.readToken ?? '' })).toEqual({
    variant: 'unchanged',
    readToken: first.readToken,
  });
  expect(await fsFetchRaw(deviceId, { path: 'b.png' })).toEqual({ variant: 'not_found' });
  expect(await fsFetchRaw(deviceId, { path: '.' })).toEqual({ variant: 'not_a_file' });
});

test('all that a toolbox offers is in the catalogue', () => {
  // Keeps the part of each key before the colon, which is what the catalogue uses as its key.
  const offered = operationKeys.map((key) => key.split(':')[0]);
  // The check goes one way: the catalogue may hold more than the toolbox offers, but not less.
  expect([...catalogue.keys()]).toEqual(expect.arrayContaining(offered));
});

// A command that ends with code 3 still counts as exited. The second would sleep for 9 seconds, so
// the limit of 0.1 seconds decides its outcome.
test.each([
  [{ command: 'echo out; echo err >&2; exit 3' }, 'exited'],
  [{ command: 'sleep 9', timeout_secs: 0.1 }, 'timed_out'],
])('the command %o is told of as agreed, although only the agent asks for it', async (input, variant) => {
  const { deviceId } = await openDevice('the gateway');
  const path = `/api/devices/${deviceId}/proc/proc.bash`;
  const answer = await deviceOpsPlatform().json('POST', path, { version: 2, input });
  // Parsing with the schema of the last catalogue entry for this operation throws if the answer
  // has another shape. The variant is compared only after that.
  expect(catalogue.get('proc.bash')?.at(-1)?.result.parse(answer)).toMatchObject({ variant });
});

test('a device is asked for nothing that an operation does not know', async () => {
  const { deviceId } = await openDevice('the gateway');
  const path = `/api/devices/${deviceId}/fs/fs.mkdir`;
  // The extra field must be refused and named in the message, not silently dropped, or a caller
  // would believe it had an effect.
  const answer = deviceOpsPlatform().json('POST', path, { version: 1, input: { path: 'a', parents: true } });
  await expect(answer).rejects.toMatchObject({ status: 400, message: expect.stringContaining('"parents"') });
});

test('a device that is away or too old says so at once', async () => {
  const { url, deviceId } = await openDevice('the gateway');
  // Makes the device lack the operations that match the pattern while it stays connected, which
  // must be told apart from being offline.
  await send(`${url}/_devices`, 'POST', { device: deviceId, lacks: '^fs.list' });
  expect(await fsList(deviceId, { path: '.' }).catch(classifyDeviceFsError)).toBe('unsupported');
  // From here on the device is away, and the same listing that was unsupported a moment ago must
  // now be reported as offline.
  await send(`${url}/_devices`, 'POST', { device: deviceId, offline: true });
  expect(await fsList(deviceId, { path: '.' }).catch(classifyDeviceFsError)).toBe('offline');
  expect(await fsFetchRaw(deviceId, { path: 'a' }).catch(classifyDeviceFsError)).toBe('offline');
});
