import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { onTestFinished } from 'vitest';
import { type WebSocket, WebSocketServer } from 'ws';

export type Frame = Record<string, unknown>;

/** The gateway's end of a toolbox connection. */
export interface Connection {
  token: string;
  socket: WebSocket;
  send(frame: Frame): void;
  /** Returns the next frame of this type, and skips all others. */
  receive(type: string): Promise<Frame>;
}

/** Starts a gateway that accepts all toolboxes. The test decides what it sends. */
export async function startFakeGateway() {
  const server = new WebSocketServer({ host: '127.0.0.1', port: 0, handleProtocols: () => 'bearer' });
  await once(server, 'listening');
  onTestFinished(() => {
    for (const socket of server.clients) socket.terminate();
    server.close();
  });
  const connections = queue<Connection>();
  server.on('connection', (socket, request) => {
    const frames = queue<Frame>();
    socket.on('message', (data) => frames.put(JSON.parse(data.toString())));
    connections.put({
      token: request.headers['sec-websocket-protocol']?.split(/, ?/)[1] ?? '',
      socket,
      send: (frame) => socket.send(JSON.stringify(frame)),
      async receive(type) {
        let frame = await frames.take();
        while (frame.type !== type) frame = await frames.take();
        return frame;
      },
    });
  });
  const { port } = server.address() as AddressInfo;
  return { url: `ws://127.0.0.1:${port}/ws/tools`, accept: connections.take };
}

/** Returns a queue. `take` waits for the next value, in the order in which they were put in. */
export function queue<T>() {
  const ready: T[] = [];
  const waiting: ((value: T) => void)[] = [];
  return {
    put(value: T) {
      const next = waiting.shift();
      if (next) next(value);
      else ready.push(value);
    },
    take: () => new Promise<T>((resolve) => (ready.length ? resolve(ready.shift() as T) : waiting.push(resolve))),
  };
}
