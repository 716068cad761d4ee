import { callListener } from '@vorn/client-core/store/call-listener';
import { classifyDeviceFsError } from '@vorn/toolbox-protocol/device-failure';
import { git } from '@vorn/toolbox-protocol/git';
import { createStore } from 'zustand/vanilla';
import { logHttpError } from '../gateway/log-http-error';
import { createSessionHttp } from '../gateway/rest';
import { credential } from '../gateway/session-credential';
import { holdWindowFor } from '../leaving/awaited-saves';
import { onNextFrame } from './next-frame';
import { takeOutputPlace } from './output-places';
import { createSessionRuntime, type SessionRuntime } from './session-runtime';
import { createDesktopNotificationPort, createDesktopThreadFeedPort } from './socket-ports';
import { policyBricks } from './window-lock';

/** The window's one session, or null while nobody is signed in. */
const running = createStore<SessionRuntime | null>(() => null);

/** Code that awaits something compares the runtime before and after: another session may be running by then. */
export const currentRuntime = running.getState;

/** Calls the listener at every start and end of a session. Returns a function that removes it. */
export function onRuntimeChange(listener: (runtime: SessionRuntime | null) => void): () => void {
  return running.subscribe((runtime) => callListener(listener, runtime));
}

/** Starts a session, after ending the one that is running. */
export function startSession(): SessionRuntime {
  endSession();
  const runtime: SessionRuntime = createSessionRuntime({
    token: credential,
    ports: {
      http: createSessionHttp(() => currentRuntime() !== runtime),
      onHttpError: logHttpError,
      policyBricks: policyBricks.getState(),
      getDeviceId,
      threadFeed: createDesktopThreadFeedPort(),
      notifications: createDesktopNotificationPort(),
      onNextFrame,
      takeOutputPlace,
      holdWindowFor,
      git: { workingTree: git.workingTree, logPage: git.logPage, classifyFailure: classifyDeviceFsError },
    },
  });
  running.setState(runtime, true);
  return runtime;
}

async function getDeviceId() {
  try {
    return await desktopBridge.getDeviceId();
  } catch (error) {
    logHttpError('getDeviceId', error);
    return null;
  }
}

export function endSession() {
  const ended = currentRuntime();
  // Before `dispose`, so that no code gets a session that is being disposed of.
  running.setState(null, true);
  ended?.dispose();
}

export function vornStore() {
  const runtime = currentRuntime();
  if (!runtime) throw new Error('vornStore() read outside a session');
  return runtime.store;
}
