/*
 * Checks how editing sessions, kept by keys such as `d:/a`, get along with what happens around
 * them: signing out and in, closing and reopening, moving and deleting. `openFile` signs Ada in on
 * a simulated machine and leaves an unsaved comma in the session, so each test starts with
 * something to save. The tests then change the machine's answers or hold calls back through
 * `meanwhile`, and look at `writes`, `getSession` and the app's state. The clock is real here, so
 * pauses of 1000 ms are there to outlast the 800 ms that autosave waits.
 */
import { refreshAuth } from '@vorn/gateway-api/auth-refresh';
import { afterEach, expect, test, vi } from 'vitest';
import { deleteEntry } from '../../../files/tree/rename-create-delete';
import { installDeviceOps } from '../../devices/device-ops';
import { openWindowOnMachine, settled } from '../../sign-in/test-machine';
import { fileStore } from '../file-store';
import { fileRef } from '../resource-ref';
import {
  acquireSession,
  closeAllSessions,
  closeSession,
  followSession,
  getSession,
  moveSessions,
  withoutSaves,
} from './editor-sessions';

const KEY = 'd:/a';
const READ = 'POST /api/devices/d/fs/fs.read';
const WRITE = 'POST /api/devices/d/fs/fs.write';

// Sessions outlive a test, and `acquireSession` can hand out the one that a key already has.
afterEach(closeAllSessions);

/** Ada is signed in and edits a file on one of her devices. */
async function openFile({ autoSave = true } = {}) {
  const window = openWindowOnMachine();
  const { app, machine } = window;
  installDeviceOps(() => ({ deviceId: null, workdir: null }));
  const text = { path: '/a', content: 'Dear Grace', lines: 1, start_byte: 0, line_truncated: false, start_line: 1 };
  const token = { byte_capped_at: null, next_byte_offset: null, read_token: 't1' };
  // This answer stays "Dear Grace" even after a write, so a test that needs the file gone sets
  // another one.
  machine.answers.set(READ, () => Response.json({ variant: 'text', ...text, ...token }));
  machine.answers.set(WRITE, () =>
    Response.json({ variant: 'written', path: '/a', bytes: 1, lines: 1, read_token: 't2' }),
  );
  machine.storedToken = 'ada@local';
  await app().checkAuth();
  const session = acquireSession(KEY, 'd', '/a', 'Dear Grace', autoSave);
  session.edit('Dear Grace,');
  const writes = () => machine.calls.filter((call) => call.startsWith(WRITE));
  return { ...window, session, writes };
}

test.each(['logout', 'setEnvironment'] as const)('before a %s, what was typed last is saved', async (leave) => {
  const { app, machine, writes } = await openFile();
  let wasToolboxThere = false;
  // Runs while the write is under way, so it shows that the token is taken away only afterwards.
  machine.meanwhile = (call) => {
    if (call.startsWith(WRITE)) wasToolboxThere = machine.toolbox?.token === 'ada@local';
  };
  app()[leave]('dev');
  await settled();
  expect([writes(), wasToolboxThere]).toEqual([[`${WRITE} as ada@local`], true]);
  expect([app().isAuthenticated, machine.toolbox?.token, getSession(KEY)]).toEqual([false, null, null]);
});

test('who signs out waits two seconds at most for a device, and nothing is sent to it later', async () => {
  const { app, machine, session, writes } = await openFile();
  let answer = () => {};
  machine.meanwhile = (call) => {
    // Holds back the read that comes before the save, until `answer` is called after the sign-out.
    if (call.startsWith(READ)) return new Promise<void>((resolve) => (answer = resolve));
  };
  app().logout();
  await expect.poll(() => app().isAuthenticated).toBe(false);
  answer();
  session.edit('Dear Grace, hello');
  // After the late answer, both the old session and a new one, which isn't kept under the key, are
  // edited. Neither may send anything.
  acquireSession(KEY, 'd', '/a', '', true).edit('of a view that still shows');
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect([writes(), getSession(KEY), app().unsavedFileKeys]).toEqual([[], null, {}]);
});

test.each([
  ['ada', 'Dear Grace,'],
  ['grace', undefined],
])('after a sign-in that ran out, %s finds in the file: %s', async (person, text) => {
  const { app, machine, writes } = await openFile({ autoSave: false });
  machine.refusedTokens.add('ada@local');
  // A sign-in that runs out drops nothing yet: the unsaved text waits for the next sign-in, and
  // only the same person gets it back.
  await refreshAuth();
  expect(app().isAuthenticated).toBe(false);

  machine.person = person;
  machine.meanwhile = (call) => call === 'pkceLogin' && machine.refusedTokens.clear();
  await app().login(() => {});
  expect([app().isAuthenticated, getSession(KEY)?.getSnapshot().buffer]).toEqual([true, text]);
  expect([app().unsavedFileKeys, writes()]).toEqual([text ? { [KEY]: true } : {}, []]);
});

test('what was dropped with a file does not come back with it', async () => {
  await openFile({ autoSave: false });
  closeSession(KEY);
  expect(acquireSession(KEY, 'd', '/a', 'Dear Grace', false).getSnapshot().buffer).toBe('Dear Grace');
});

test('a save that fails tells why, in the words of the device', async () => {
  const { app, machine, session } = await openFile({ autoSave: false });
  const detail = { code: 'OPERATION_FAILED', message: 'The disk is full.', retryable: false };
  machine.answers.set(WRITE, () => Response.json({ detail }, { status: 502 }));
  // `flush` resolves even when the save fails; the reason goes into a toast.
  await session.flush();
  expect(app().toasts.map(({ description }) => description)).toEqual([expect.stringMatching(/^The disk is full. /)]);
});

test('a file that is closed and opened again before it was saved has all that was typed', async () => {
  const { session } = await openFile();
  const heard: (string | undefined)[] = [];
  const stop = followSession(KEY, () => heard.push(getSession(KEY)?.getSnapshot().buffer));
  closeSession(KEY);
  expect(getSession(KEY)).toBeNull();
  // Closing takes the session off its key at once, but it still has the comma to save. Opening the
  // file again brings it back, and the seed text given here isn't used.
  expect(acquireSession(KEY, 'd', '/a', 'Dear Grace', true)).toBe(session);
  expect(heard).toEqual([undefined, 'Dear Grace,']);
  stop();

  const ref = fileRef('d', '/a');
  // Fetches the text before the comma is saved, so that the store holds an outdated copy when
  // closing saves it.
  await fileStore().fetch(ref);
  closeSession(KEY);
  await settled();
  expect(fileStore().getSnapshot(ref).doc).toBeNull(); // it is from before the save
  expect(acquireSession(KEY, 'd', '/a', 'new', true)).not.toBe(session);
});

test.each([
  ['', '/b', ['/b']],
  ['unsaved text of an earlier file there', '/a', []],
])(
  'what is typed while a file moves to /b is kept, and saved only there: beside "%s"',
  async (earlier, path, saved) => {
    const { session } = await openFile();
    const send = fetch;
    const written: unknown[] = [];
    // The path is in the body of the request, so it is noted here before the call goes on to the
    // simulated machine.
    vi.stubGlobal('fetch', (url: string, request: { body: string }) => {
      if (url.endsWith('fs.write')) written.push(JSON.parse(request.body).input.path);
      return send(url, request);
    });
    // An empty `earlier` changes nothing, so the moved session can take the place of this one.
    // With unsaved text here, both sessions stay under their keys and neither text is lost.
    acquireSession('d:/b', 'd', '/b', '', false).edit(earlier);
    const from = fileRef('d', '/a');
    await withoutSaves(from, async () => {
      // Forgets the write of the comma to /a, which is done before the move begins.
      written.length = 0;
      session.edit('Dear Grace, hello');
      await new Promise((resolve) => setTimeout(resolve, 1000)); // longer than autosave waits
      moveSessions({ from, to: '/b' });
    });
    await settled();
    expect(written).toEqual(saved);
    expect(getSession(`d:${path}`)).toBe(session);
    if (!earlier) return;
    const texts = [KEY, 'd:/b'].map((key) => getSession(key)?.getSnapshot().buffer);
    expect(texts).toEqual(['Dear Grace, hello', earlier]);
  },
);

test('what is typed while a file moves makes no new file of the old name when the answer is lost', async () => {
  const { machine, session, writes } = await openFile();
  const moved = withoutSaves(fileRef('d', '/a'), async () => {
    // The file is gone from its old path, though the move seems to fail. The session reads before
    // it writes again, finds no file, and autosave then leaves it alone.
    machine.answers.set(READ, () => Response.json({ variant: 'not_found' }));
    session.edit('Dear Grace, hello');
    await new Promise((resolve) => setTimeout(resolve, 1000)); // longer than autosave waits
    throw new Error('No answer');
  });
  await expect(moved).rejects.toThrow('No answer');
  await settled();
  expect(writes()).toHaveLength(1); // that before the move
  expect(session.getSnapshot()).toMatchObject({ buffer: 'Dear Grace, hello', missing: true });
});

test('what is typed while a file is being deleted does not bring it back', async () => {
  const { machine, session, writes } = await openFile();
  const DELETE = 'POST /api/devices/d/fs/fs.delete';
  machine.answers.set(DELETE, () => Response.json({ variant: 'deleted', path: '/a', was_dir: false }));
  // Types after the delete was sent and before it is answered. The autosave that falls due
  // meanwhile has to wait its turn, and the read before it finds the file gone.
  machine.meanwhile = async (call) => {
    if (!call.startsWith(DELETE)) return;
    machine.answers.set(READ, () => Response.json({ variant: 'not_found' }));
    session.edit('Dear Grace, hello');
    await new Promise((resolve) => setTimeout(resolve, 1000)); // longer than autosave waits
  };
  expect(await deleteEntry('d', { ref: fileRef('d', '/a'), isFolder: false, folder: fileRef('d', '/') })).toBe(true);
  await settled();
  expect(writes()).toHaveLength(1); // that before the delete
  expect(session.getSnapshot()).toMatchObject({ buffer: 'Dear Grace, hello', missing: true });
});

test('a folder is moved only once no file in it is being saved', async () => {
  const { machine } = await openFile({ autoSave: false });
  const [first, second] = ['/f/a', '/f/b'].map((path) => acquireSession(`d:${path}`, 'd', path, 'Dear Grace', true));
  first?.edit('Dear Grace,');
  second?.edit('Dear Ada');
  const saves: (() => void)[] = [];
  // Holds each write until its entry in `saves` is called.
  machine.meanwhile = (call) => call.startsWith(WRITE) && new Promise<void>((resolve) => saves.push(resolve));
  const move = vi.fn(async () => {});
  const moved = withoutSaves(fileRef('d', '/f'), move);
  await vi.waitFor(() => expect(saves).toHaveLength(2));
  saves[0]?.();
  await settled();
  // The first file changes again while the second is still being saved. Its new write starts after
  // 800 ms, so releasing the second isn't enough: the move also waits for `saves[2]`.
  first?.edit('Dear Grace, hello');
  await vi.waitFor(() => expect(saves).toHaveLength(3), 3000);
  saves[1]?.();
  await settled();
  expect(move).not.toHaveBeenCalled();
  saves[2]?.();
  await moved;
  expect(move).toHaveBeenCalled();
});
