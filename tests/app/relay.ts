import { once } from 'node:events';
import { copyFileSync, rmSync } from 'node:fs';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { keyFile } from '../../platform/gateway/src/owner-key.mjs';

interface Line {
  near: Socket;
  far: Socket;
  /** Path of the WebSocket that runs over it. */
  webSocket: string | null;
  /** Whatever is sent over it gets lost, and no error tells. */
  isDead: boolean;
}

/** The network between the application and its gateway. */
export async function openRelay(gatewayPort: number) {
  const lines = new Set<Line>();
  let isHeld = false;
  let isRefusing = false;

  const server = createServer({ noDelay: true }, (near) => {
    if (isRefusing) {
      near.resetAndDestroy();
      return;
    }
    const far = connect({ port: gatewayPort, host: '127.0.0.1', noDelay: true });
    const line: Line = { near, far, webSocket: null, isDead: false };
    lines.add(line);
    near.on('data', (bytes) => {
      line.webSocket ??= /^GET (\/ws\/[^ ?]*)/.exec(bytes.subarray(0, 200).toString('latin1'))?.[1] ?? null;
      if (!line.isDead) far.write(bytes);
    });
    far.on('data', (bytes) => {
      if (!line.isDead) near.write(bytes);
    });
    for (const [socket, other] of [
      [near, far],
      [far, near],
    ] as const) {
      socket.on('error', () => {}); // a close follows
      socket.on('close', () => {
        if (socket === far && line.isDead) return; // the near side does not hear of it
        other.destroy();
        lines.delete(line);
      });
      if (isHeld) socket.pause();
    }
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  copyFileSync(keyFile(gatewayPort), keyFile(port)); // the application looks for it by the port

  const each = (act: (line: Line) => void) => [...lines].forEach(act);
  return {
    port,
    /** All connections break off. */
    cut() {
      each(({ near }) => near.resetAndDestroy());
    },
    /** Nothing gets through until all is well again. */
    hold() {
      isHeld = true;
      each(({ near, far }) => {
        near.pause();
        far.pause();
      });
    },
    /** The connections of now lose all that is sent, for ever. */
    lose() {
      each((line) => {
        line.isDead = true;
        line.far.destroy();
      });
    },
    /** Nobody gets a connection until all is well again. */
    refuse() {
      isRefusing = true;
    },
    heal() {
      isHeld = false;
      isRefusing = false;
      each(({ near, far }) => {
        near.resume();
        far.resume();
      });
    },
    /** The paths of all WebSockets that are open. */
    webSockets: () => [...lines].flatMap(({ webSocket }) => webSocket ?? []).sort(),
    /** Of those, the ones that lose nothing. */
    soundWebSockets: () => [...lines].flatMap(({ webSocket, isDead }) => (isDead ? [] : (webSocket ?? []))).sort(),
    close() {
      rmSync(keyFile(port));
      server.close();
      each(({ near }) => near.destroy());
    },
  };
}

export type Relay = Awaited<ReturnType<typeof openRelay>>;
