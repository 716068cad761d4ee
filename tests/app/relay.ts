import { once } from 'node:events';
import { copyFileSync, rmSync } from 'node:fs';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { keyFile } from '../../platform/gateway/src/owner-key.mjs';

interface Line {
  near: Socket;
  far: Socket;
  /** The path of the WebSocket that uses this connection, if it is one. */
  webSocket: string | null;
  /** Everything sent over this connection is lost, without an error. */
  isDead: boolean;
}

/** Hears what goes over each connection: texts of the application and of the gateway, and null when it has ended. */
export type RelayListener = (connection: object, from: 'application' | 'gateway', text: string | null) => void;

/** Opens a relay between the application and its gateway, which stands for the network. */
export async function openRelay(gatewayPort: number, listener?: RelayListener) {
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
      listener?.(line, 'application', bytes.toString());
      if (!line.isDead) far.write(bytes);
    });
    far.on('data', (bytes) => {
      listener?.(line, 'gateway', bytes.toString());
      if (!line.isDead) near.write(bytes);
    });
    for (const [socket, other] of [
      [near, far],
      [far, near],
    ] as const) {
      socket.on('error', () => {}); // "close" follows
      socket.on('close', () => {
        if (socket === far && line.isDead) return; // the near side does not hear of it
        other.destroy();
        if (lines.delete(line)) listener?.(line, socket === near ? 'application' : 'gateway', null);
      });
      if (isHeld) socket.pause();
    }
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  copyFileSync(keyFile(gatewayPort), keyFile(port)); // the application finds the gateway's key by the port

  const each = (act: (line: Line) => void) => [...lines].forEach(act);
  return {
    port,
    /** Breaks all connections off. */
    cut() {
      each(({ near }) => near.resetAndDestroy());
    },
    /** Lets nothing through until `heal` is called. */
    hold() {
      isHeld = true;
      each(({ near, far }) => {
        near.pause();
        far.pause();
      });
    },
    /** Makes all present connections lose what is sent, for ever. */
    lose() {
      each((line) => {
        line.isDead = true;
        line.far.destroy();
      });
    },
    /** Refuses new connections until `heal` is called. */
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
    /** Returns the paths of all open WebSockets. */
    webSockets: () => [...lines].flatMap(({ webSocket }) => webSocket ?? []).sort(),
    /** Returns the paths of the open WebSockets that lose nothing. */
    soundWebSockets: () => [...lines].flatMap(({ webSocket, isDead }) => (isDead ? [] : (webSocket ?? []))).sort(),
    close() {
      rmSync(keyFile(port));
      server.close();
      each(({ near }) => near.destroy());
    },
  };
}

export type Relay = Awaited<ReturnType<typeof openRelay>>;
