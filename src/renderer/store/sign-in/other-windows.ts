// Windows share the stored sign-in, and each has a session of its own.

const SIGNED_OUT = 'vorn:signed-out';

export function tellOtherWindowsOfSignOut() {
  const channel = new BroadcastChannel(SIGNED_OUT);
  channel.postMessage(null);
  channel.close();
}

/** Returns what removes the listener. */
export function onSignOutElsewhere(listener: () => void): () => void {
  const channel = new BroadcastChannel(SIGNED_OUT);
  channel.onmessage = listener;
  return () => channel.close();
}
