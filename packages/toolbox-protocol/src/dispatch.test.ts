/*
 * Runs the file and git calls against a fake platform that records what leaves the process and
 * where it goes. `install` must come before the calls, since it replaces the one platform that the
 * dispatcher looks up for each call. The fake gateway always throws and the fake toolbox gives a
 * fixed outcome, so the tests judge a call by the requests recorded and by the class of its error.
 * The last test holds the recorded inputs against the catalogue of agreed operations.
 */
import { HttpError } from '@vorn/gateway-api/http-error';
import { LOCAL_OPERATIONS } from '@vorn/main/toolbox/invoker';
import { expect, test } from 'vitest';
import { classifyDeviceFsError } from './device-failure';
import { installDeviceOpsPlatform, type LocalInvoke, type LocalOutcome } from './device-ops-platform';
import { LOCALLY_ROUTED } from './dispatch';
import { fsDelete, fsList, fsMkdir, fsRead, fsRename, fsSearch, fsStat, fsWrite } from './files';
import { git } from './git';
import { catalogue } from './operations/catalogue';

// Entries hold the version as well as the name, as in 'fs.read:3', so raising a version on one
// side alone fails here.
test('this machine is asked for exactly what its main process lets through', () => {
  expect(LOCALLY_ROUTED).toEqual(LOCAL_OPERATIONS);
});

interface Sent {
  /** The folder, for what ran on this machine; the address, for what went through the gateway. */
  to: string;
  operation: string;
  version: number;
  input: object;
}

/** Every operation that is sent ends with `outcome`. */
function install({
  here = { deviceId: 'here', workdir: '/home/ada' } as ReturnType<LocalInvoke['route']> | null,
  outcome = { kind: 'error', code: 'too_busy', message: 'later' } as LocalOutcome,
  hasModule = true,
  gatewayError = new HttpError(500, null, null),
} = {}) {
  // Returned while still empty and filled as calls are made, so read it after they have settled.
  const sent: Sent[] = [];
  installDeviceOpsPlatform({
    async json(_method, path, body) {
      // The round trip through JSON drops keys whose value is undefined, so an option left out is
      // really absent from the recorded input.
      const { version, input } = JSON.parse(JSON.stringify(body));
      sent.push({ to: path, operation: path.split('/').at(-1) as string, version, input });
      // Thrown after the request is recorded. The default error carries no code and therefore
      // counts as "transient".
      throw gatewayError;
    },
    rest: {
      baseURL: () => '',
      authToken: () => null,
      clientVersion: '',
      extraHeaders: {},
      waitForOnline: async () => true,
    },
    localInvoke: here
      ? {
          route: () => here,
          invoke: hasModule
            ? async ({ workdir, ...request }) => {
                // The folder becomes `to`, which lets one list show both routes in the order of
                // the calls.
                sent.push({ to: workdir, ...JSON.parse(JSON.stringify(request)) });
                return outcome;
              }
            : undefined,
        }
      : undefined,
  });
  return sent;
}

/**
 * Never rejects for a failed call: the error becomes its class. An unexpected success gives
 * 'done', which equals none of the classes.
 */
const outcomeOf = (call: Promise<unknown>) => call.then(() => 'done', classifyDeviceFsError);

const file = { path: 'notes.md' };
const unknownYet = { deviceId: 'here', workdir: null };
const signedOut = { deviceId: null, workdir: null };

// An empty `to` means that nothing may be sent. A change never runs locally, so mkdir on 'here'
// goes to the gateway, and a write without a device id has no address at all. With no default
// folder, an absolute repository path serves as the folder itself, while a relative one needs the
// gateway. A read without a device id runs in '~', even before this machine knows its id.
test.each<[what: string, here: ReturnType<LocalInvoke['route']> | null, call: () => Promise<unknown>, to: string[]]>([
  ['a read of this machine', { deviceId: 'here', workdir: '/w' }, () => fsRead('here', file), ['/w']],
  [
    'a read of another device',
    { deviceId: 'here', workdir: '/w' },
    () => fsRead('b', file),
    ['/api/devices/b/fs/fs.read'],
  ],
  [
    'a write to this machine',
    { deviceId: 'here', workdir: '/w' },
    () => fsMkdir('here', file),
    ['/api/devices/here/fs/fs.mkdir'],
  ],
  ['a read where no folder is known', unknownYet, () => fsRead('here', file), ['/api/devices/here/fs/fs.read']],
  ['a repository where no folder is known', unknownYet, () => git.state('here', { path: '/r' }), ['/r']],
  ['a repository at a relative path', unknownYet, () => git.state('here', file), ['/api/devices/here/git/git.state']],
  ['a read before there is a session', signedOut, () => fsRead(null, file), ['~']],
  ['a write to no device', signedOut, () => fsWrite(null, { ...file, content: '' }), []],
  ['a read of no device without a toolbox', null, () => fsRead(null, file), []],
  ['a read without a toolbox', null, () => fsRead('here', file), ['/api/devices/here/fs/fs.read']],
])('%s goes where it can be answered', async (_what, here, call, to) => {
  const sent = install({ here });
  // Whatever is sent ends as "transient" on both routes, by 'too_busy' here or by the bare HTTP
  // error there. "unsupported" therefore shows that dispatch gave up by itself.
  expect(await outcomeOf(call())).toBe(to.length > 0 ? 'transient' : 'unsupported');
  expect(sent.map((request) => request.to)).toEqual(to);
});

test('without a module, files of this machine are read through the gateway, as they are written', async () => {
  const sent = install({ hasModule: false });
  // Each call rejects, hence `allSettled`. The route still tells this machine's id, so the read
  // for null is addressed to 'here' as well. Requests are recorded before the first wait, which
  // keeps them in the order of the calls.
  await Promise.allSettled([fsRead(null, file), fsRead('here', file), fsWrite('here', { ...file, content: '' })]);
  const [read, write] = ['/api/devices/here/fs/fs.read', '/api/devices/here/fs/fs.write'];
  expect(sent.map(({ to }) => to)).toEqual([read, read, write]);
});

// The last row is an answer the toolbox gave as a success. It fails only when the result schema
// parses it, and such an error has no class of its own, so it falls to "transient".
test.each<[failure: string, outcome: LocalOutcome]>([
  ['unsupported', { kind: 'error', code: 'unknown_operation', message: '' }],
  ['unsupported', { kind: 'failure', reason: 'not_allowed', message: '' }],
  ['transient', { kind: 'failure', reason: 'timeout', message: '' }],
  ['transient', { kind: 'result', result: { variant: 'not_found', path: 'more than was agreed' } }],
])('%s is what it means when the toolbox of this machine says %o', async (failure, outcome) => {
  install({ outcome });
  expect(await outcomeOf(fsRead('here', file))).toBe(failure);
});

// Status and `retryable` are the same in all rows: the code alone decides, and one that the
// classifier doesn't know becomes "transient".
test.each([
  ['offline', 'DEVICE_OFFLINE'],
  ['unsupported', 'OPERATION_UNSUPPORTED'],
  ['transient', 'RATE_LIMITED'],
])('%s is what it means when the gateway says %s', async (failure, code) => {
  install({ gatewayError: new HttpError(409, { code, message: '', retryable: false }, null) });
  expect(await outcomeOf(fsRead('b', file))).toBe(failure);
});

// The error's `message` gets a technical prefix, "fs.read v3 failed locally (refused): ", so the
// toolbox's bare words are kept in `refusal`. Other codes leave that null.
test('why the toolbox of this machine refuses is told in its own words', async () => {
  const refusal = 'You have no permission for this.';
  install({ outcome: { kind: 'error', code: 'refused', message: refusal } });
  await expect(fsRead('here', file)).rejects.toMatchObject({ failure: 'transient', refusal });
});

test('every call is one that toolboxes take, with all its options and with none', async () => {
  const sent = install();
  const patches = { patchBudgetBytes: 0, paths: ['a'] };
  // All calls name device 'b', so even reads take the gateway route. `fsRead` needs two calls with
  // options, because `lineOffset` and `byteOffset` exclude each other.
  const calls = [
    fsList('b', { path: '.' }),
    fsList('b', {
      path: '.',
      pattern: '*',
      recursive: false,
      respectGitignore: false,
      includeHidden: true,
      maxEntries: 1,
      cursor: 'a',
    }),
    fsSearch('b', { path: '.', pattern: '*', maxEntries: 1 }),
    fsSearch('b', {
      path: '.',
      pattern: '*',
      maxEntries: 1,
      respectGitignore: false,
      includeHidden: true,
      prune: ['.git'],
    }),
    fsRead('b', file),
    fsRead('b', { ...file, lineOffset: -5, maxLines: 5, knownReadToken: 't' }),
    fsRead('b', { ...file, byteOffset: 0 }),
    fsStat('b', file),
    fsStat('b', { ...file, sniff: true }),
    fsWrite('b', { ...file, content: '' }),
    fsWrite('b', { ...file, content: '', append: true, expectedReadToken: 't', overwriteUnread: true }),
    fsDelete('b', file),
    fsDelete('b', { ...file, recursive: true }),
    fsMkdir('b', file),
    fsRename('b', { source: 'a', destination: 'b' }),
    git.state('b', file),
    git.workingTree('b', file),
    git.workingTree('b', { ...file, ...patches }),
    git.logPage('b', file),
    git.logPage('b', { ...file, limit: 200, cursor: 'c', refs: ['main'] }),
    git.diff('b', { ...file, to: 'HEAD' }),
    git.diff('b', { ...file, ...patches, to: 'HEAD', from: 'main' }),
    git.commitInfo('b', { ...file, oids: ['abc'] }),
    git.showFile('b', { ...file, files: [{ file: 'a' }, { file: 'b', oid: 'abc' }], contentBudgetBytes: 1 }),
  ];
  await Promise.allSettled(calls);
  // Catches a call that failed before it was sent, which `allSettled` would hide.
  expect(sent).toHaveLength(calls.length);
  for (const { operation, version, input } of sent) {
    // An operation or version that the catalogue lacks gives undefined here, and the check below
    // then fails too.
    const agreed = catalogue.get(operation)?.find((known) => known.version === version);
    expect(agreed?.input.safeParse(input), `${operation} ${JSON.stringify(input)}`).toMatchObject({ success: true });
  }
});
