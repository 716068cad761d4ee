import { openGateway, TestClient } from '@vorn/gateway/test-client';
import { setLocalGatewayPort } from '@vorn/gateway-api/environments';
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { currentRuntime, endSession, vornStore } from '../../src/renderer/store/session/running-session';
import { openWindowOnMachine } from '../../src/renderer/store/sign-in/test-machine';

/**
 * Kept from before the global is stubbed; the stub would otherwise call itself without end.
 */
const overNetwork = fetch;

/** Opens a window whose user has signed in at a real gateway. */
async function openSignedIn() {
  const url = await openGateway({ samples: true });
  setLocalGatewayPort(Number(new URL(url).port));
  const person = await TestClient.signIn(url);
  const other = await TestClient.signIn(url); // the same user, elsewhere
  const { app, machine } = openWindowOnMachine();
  const calls: string[] = [];
  const answers: Promise<Response>[] = [];
  // The session ends first so that it stops asking for more, and then the answers still on their
  // way are awaited, so none of them reaches into the next test.
  onTestFinished(async () => {
    endSession();
    await Promise.allSettled(answers);
  });
  vi.stubGlobal('fetch', (address: string, options: RequestInit = {}) => {
    // The query is left out, which lets tests compare with plain entries such as "GET /api/usage".
    calls.push(`${options.method ?? 'GET'} ${new URL(address).pathname}`);
    const answer = overNetwork(address, options);
    answers.push(answer);
    return answer;
  });
  vi.stubGlobal('navigator', { ...navigator, onLine: true });
  vi.stubGlobal('localStorage', { getItem: () => null, setItem() {}, removeItem() {} });
  vi.stubGlobal(
    'WebSocket',
    class extends WebSocket {
      constructor(address: string, protocols: string[]) {
        super(address, protocols);
        // Node throws an error event that nobody listens to, so a refused connection would
        // otherwise break the test run.
        this.on('error', () => {}); // "close" follows
      }
    },
  );
  vi.spyOn(console, 'warn').mockReturnValue();
  machine.storedToken = person.token;
  const fault = (fields: object) => other.call('POST', '/_faults', fields);
  const isConnected = () => currentRuntime()?.store.getState().notificationConnected;
  return { app, machine, calls, person, other, fault, isConnected };
}

test('a start comes to its end although half of its calls are refused at first', async () => {
  const { app, fault, isConnected } = await openSignedIn();
  const match = '^GET /api/(tasks|projects|devices|workspaces|usage)';
  // Set before checkAuth, so that the first calls of the start already run into it.
  await fault({ match, status: 401, code: 'UNAUTHORIZED', times: 5 });
  await app().checkAuth();
  expect(app()).toMatchObject({ isAuthenticated: true, initialDataLoaded: true });
  await expect.poll(() => vornStore().getState().threads).not.toHaveLength(0);
  await expect.poll(() => vornStore().getState().projects).not.toHaveLength(0);
  await expect.poll(isConnected).toBe(true);
});

test('a socket that is refused with a valid token comes back, without haste', async () => {
  const { app, calls, fault, isConnected } = await openSignedIn();
  await app().checkAuth();
  await expect.poll(isConnected).toBe(true);
  const runtime = currentRuntime();
  const usageCalls = () => calls.filter((call) => call === 'GET /api/usage');
  // Emptied in place, because the fetch stub keeps writing to this same array.
  calls.length = 0;
  await fault({ match: '/ws/notifications', closeCode: 4001, times: 3 });
  await new Promise((resolve) => setTimeout(resolve, 1500));
  // After 1.5 seconds there has been one usage call and the socket is still away. Quick retries
  // would have used up the three refusals by then and connected again.
  expect(usageCalls()).toHaveLength(1);
  expect(isConnected()).toBe(false);
  await expect.poll(isConnected).toBe(true);
  // The same runtime means that the session went on, and was not ended and started anew.
  expect(currentRuntime()).toBe(runtime);
  expect(app().isAuthenticated).toBe(true);
});

test('tabs wait for whose sign-in ran out, but for those whose thread is gone by then', async () => {
  const { app, other, fault } = await openSignedIn();
  await app().checkAuth();
  const { threads, projects } = vornStore().getState();
  const project = projects.find(({ name }) => name === 'Bakery orders');
  const [kept, deleted] = threads.filter(({ projectId }) => projectId === project?.id);
  if (!(project && kept && deleted)) throw new Error('The samples lack a project with two threads.');
  app().switchProject(project);
  for (const { id } of [deleted, kept]) app().openPage({ type: 'thread', id });

  // The session is refused along with the usage, so the window cannot find its token still valid
  // and signs out. After two refusals the gateway answers again, which the login below needs.
  await fault({ match: '^GET /api/(session|usage)', status: 401, code: 'UNAUTHORIZED', times: 2 });
  await vornStore().getState().fetchUsage();
  expect(app().isAuthenticated).toBe(false);
  // This happens while the window is signed out, so it can learn only after the login that the
  // thread of one of its tabs is gone.
  await other.call('POST', '/api/workspaces/batch-delete', { workspace_ids: [deleted.workspaceId] });
  await app().login(() => {});
  expect(app().tabs.map(({ page }) => page)).toEqual([{ type: 'thread', id: kept.id }]);
  await expect.poll(() => [...vornStore().getState().threadFeedConnected]).toEqual([[kept.id, true]]);
});

test('a window whose device is removed elsewhere is signed out', async () => {
  const { app, machine, person, other, isConnected } = await openSignedIn();
  await person.connectToolbox();
  await app().checkAuth();
  await expect.poll(isConnected).toBe(true);
  await other.call('DELETE', `/api/devices/${person.deviceId}`);
  // The test makes no call for the window here; it has to find out by itself that its device was
  // removed.
  await expect.poll(() => app().isAuthenticated).toBe(false);
  expect(currentRuntime()).toBeNull();
  await expect.poll(() => machine.storedToken).toBeNull();
  // An undefined value would fail this check, so it also shows that the machine has a toolbox.
  expect(machine.toolbox?.token).toBeNull();
});
