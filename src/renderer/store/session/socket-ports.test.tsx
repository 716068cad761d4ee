/*
 * Checks that a thread feed port closes its socket and opens another when the desktop bridge
 * reports that the machine woke. The fake socket records each instance and never reports that it
 * opened, so the port still waits for its first connection when the waking comes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createDesktopThreadFeedPort } from './socket-ports';

afterEach(() => {
  vi.unstubAllGlobals();
});

test('a socket from before the machine slept is replaced as soon as the main process tells of the waking', async () => {
  const sockets: { isClosed: boolean }[] = [];
  class FakeSocket {
    isClosed = false;
    constructor() {
      sockets.push(this);
    }
    close() {
      this.isClosed = true;
    }
  }
  let wakeUp = () => {};
  // Keeps the port's listener, so that the test can play the main process.
  const onPowerResume = (listener: () => void) => {
    wakeUp = listener;
    return () => {};
  };
  vi.stubGlobal('WebSocket', FakeSocket);
  vi.stubGlobal('desktopBridge', { onPowerResume });

  const port = createDesktopThreadFeedPort();
  port.open('thread', { onOpen() {}, onConnected() {}, onEvent() {}, onDisconnect() {} });
  wakeUp();
  // In order of creation: the old socket is closed, its replacement is not.
  const areReplaced = () => expect(sockets.map(({ isClosed }) => isClosed)).toEqual([true, false]);
  await vi.waitFor(areReplaced, 10_000); // later, a socket that has not opened is replaced anyway
  port.close('thread');
});
