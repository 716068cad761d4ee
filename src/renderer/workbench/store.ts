/*
 * Holds the workbench's state in a zustand store, with the functions that change it. A stored
 * token becomes a gateway and a list that is kept fresh, held together in `open`; that variable,
 * not the zustand state, decides whether calls can be made. Signing in and signing out both go
 * through adoptToken, which drops the old pair and builds a new one from whatever token the bridge
 * then holds. After awaiting, send and recheckSignIn compare their gateway with the one in `open`,
 * so that a late answer doesn't act on a newer session.
 */
import { onAuthRefresh } from '@vorn/gateway-api/auth-refresh';
import { statusOf } from '@vorn/gateway-api/http-error';
import { parsePage } from '@vorn/gateway-api/lists';
import { onAccountDisabled, onClientRetired } from '@vorn/gateway-api/lockout-signals';
import { classifyProbeStatus } from '@vorn/gateway-api/session';
import { type VThread, VThreadSchema } from '@vorn/gateway-api/thread';
import { create } from 'zustand';
import { followThread, type ThreadView } from './follow-thread';
import { createGateway, type Gateway, gatewayURL, shareMachine } from './gateway';
import { type Freshness, keepFresh, reportFailure } from './keep-fresh';

interface WorkbenchState {
  /** "locked": the gateway refuses this version of the client, or this account, for good. */
  session: 'checking' | 'signed-out' | 'signing-in' | 'signed-in' | 'locked';
  problem: string | null;
  /** Null until the list is there. */
  threads: VThread[] | null;
  /** Null: the next message starts a thread. */
  selected: string | null;
  view: ThreadView;
}

const blank = { problem: null, threads: null, selected: null, view: { lines: null, problem: null } };

export const useWorkbench = create<WorkbenchState>(() => ({ ...blank, session: 'checking' }));
const { getState: get, setState: set } = useWorkbench;

let open: { gateway: Gateway; list: Freshness } | null = null;
let stopFollowing = () => {};

/** Goes on with the stored sign-in. With `sign-in=1` in its address, the page signs in by itself, once. */
export async function start() {
  onAuthRefresh(recheckSignIn);
  onClientRetired(() => lock('The gateway no longer supports this version of Vorn.'));
  onAccountDisabled(() => lock('Your account is disabled.'));
  addEventListener('focus', () => open?.list.refresh());
  await adoptToken();

  const address = new URL(location.href);
  if (address.searchParams.get('sign-in') !== '1') return;
  // Taken out of the address before signing in, so that a reload doesn't start the sign-in again.
  address.searchParams.delete('sign-in');
  history.replaceState(null, '', address);
  if (get().session === 'signed-out') await signIn();
}

export async function signIn() {
  set({ session: 'signing-in', problem: null });
  const result = await desktopBridge.pkceLogin(gatewayURL());
  if (result.success) await adoptToken();
  else set({ session: 'signed-out', problem: result.cancelled ? null : result.error });
}

export async function signOut(problem: string | null = null) {
  await desktopBridge.deleteAuthToken();
  await adoptToken(problem);
}

/** One refusal proves nothing about the token: it may have met an earlier session's call. */
async function recheckSignIn() {
  if (!open) return;
  const { gateway } = open;
  try {
    await gateway.json('GET', '/api/session', null, { skipAuthRefresh: true });
  } catch (error) {
    // An error without a status is classified as 0. Any verdict but 'invalid' leaves the user
    // signed in.
    const isRefused = classifyProbeStatus(statusOf(error) ?? 0) === 'invalid';
    if (isRefused && gateway === open?.gateway) await signOut('Your sign-in is no longer valid.');
  }
}

async function adoptToken(problem: string | null = null) {
  const token = await desktopBridge.getAuthToken();
  // Closed after the token has been read, so nothing is awaited between dropping the old gateway
  // and opening the new one.
  close();
  if (token) {
    const gateway = createGateway(token);
    const list = keepFresh(
      async () => parsePage(await gateway.json('GET', '/api/tasks?limit=200'), 'tasks', VThreadSchema, 'threads'),
      ({ items }) => set({ threads: items }),
      (problem) => set({ problem }),
    );
    open = { gateway, list };
    list.refresh();
  }
  // Clears the threads, selection and view of the session before, and keeps the reason for a
  // sign-out on show.
  set({ ...blank, session: token ? 'signed-in' : 'signed-out', problem });
  await shareMachine(token);
}

function lock(problem: string) {
  close();
  set({ ...blank, session: 'locked', problem });
  void shareMachine(null);
}

function close() {
  // The function stays in place after this call, so the next select or close may call it again.
  stopFollowing();
  open?.list.stop();
  open = null;
}

export function select(threadId: string | null) {
  // The old thread is let go before the view is blanked; otherwise its updates could land in the
  // view of the new one.
  stopFollowing();
  set({ selected: threadId, view: blank.view });
  if (!open || !threadId) return;
  stopFollowing = followThread(open.gateway, threadId, (view) => set({ view }), open.list.refresh);
}

/** What was last tried to send: sent once more, it keeps its ids, and the gateway takes it once. */
let attempt: { text: string; to: string | null; threadId: string; eventId: string } | null = null;

/** Answers why it failed, or null. */
export async function send(text: string): Promise<string | null> {
  if (!open) return 'You are signed out.';
  const { gateway, list } = open;
  const to = get().selected;
  // Say 'Hello' fails to start a thread: the attempt stays, and 'Hello' sent again with nothing
  // selected goes out with the same two ids. Other text, or another target, gets fresh ones.
  if (attempt?.text !== text || attempt.to !== to) {
    attempt = { text, to, threadId: to ?? crypto.randomUUID(), eventId: crypto.randomUUID() };
  }
  const { threadId, eventId } = attempt;
  const message = { prompt: text, client_event_id: eventId };
  try {
    if (to) await gateway.json('POST', `/api/tasks/${to}/messages`, message);
    else await gateway.json('POST', '/api/tasks', { id: threadId, project_id: null, ...message });
  } catch (error) {
    return reportFailure(error);
  }
  // Forgotten once accepted, so that the same words sent again count as a new message.
  attempt = null;
  list.refresh();
  // The new thread opens by itself unless the user has selected one while the request was under
  // way.
  if (!to && !get().selected && gateway === open?.gateway) select(threadId);
  return null;
}
