import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { CloudWorkers } from './cloud-workers';
import { serveResources } from './resources';
import { addSamples } from './samples/add-samples';
import { Clock, type Time } from './server/clock';
import { Faults, readFault } from './server/faults';
import { Feeds } from './server/feeds';
import { openFiles } from './server/files';
import { Http } from './server/http';
import { createIds } from './server/ids';
import { Owner } from './server/owner';
import { Secrets } from './server/secrets';
import { SignIns } from './server/sign-ins';
import { Sockets } from './server/sockets';
import { openStore } from './server/store';
import { openWire } from './server/wire';

export interface GatewayOptions {
  /** 0 chooses a free port. */
  port: number;
  /** The file that keeps the state, or "memory". */
  data: string;
  /** Adds sample data for everyone if the state is new. */
  samples?: boolean;
  pingIntervalMs?: number;
  /** A command that reads a recording from its standard input and prints the spoken text. */
  transcriber?: string;
  /** The path of the built toolbox program. With it, everyone who signs in gets a cloud worker. */
  toolbox?: string;
  /** For tests that control time. */
  clock?: Time;
  /** For tests that need the same ids each time. Returns numbers in [0, 1). */
  random?: () => number;
}

export async function startGateway({
  port,
  data,
  samples = false,
  pingIntervalMs = 30_000,
  transcriber,
  toolbox,
  clock: time,
  random,
}: GatewayOptions) {
  // The port is opened before the state's file: only the process that has the port may write to the file.
  // Connections stay open for a while, or a client on a busy machine may still use one that has just been closed.
  const server = createServer({ keepAliveTimeout: 75_000 }).listen(port, '127.0.0.1');
  await once(server, 'listening');
  const address = server.address() as AddressInfo;
  const url = `http://127.0.0.1:${address.port}`;
  const owner = new Owner(address.port);
  const store = openStore(data);
  const clock = new Clock(time);
  const newId = createIds(random);
  const signIns = new SignIns(store);
  const faults = new Faults();
  const http = new Http(owner, signIns, faults, clock, newId);
  const sockets = new Sockets(signIns, faults, clock, pingIntervalMs);
  const closing = new AbortController();

  http.onOwner(
    'POST /_faults match times delayMs answerDelayMs status code retryAfter dropFrames silent closeCode afterBytes loseAnswer',
    ({ body }) => {
      const fault = readFault(body);
      sockets.suffer(fault);
      faults.add(fault);
    },
  );
  http.onOwner('DELETE /_faults', () => {
    sockets.recover();
    faults.clear();
  });
  const isNew = store.tables('').length === 0;
  const gateway = {
    http,
    sockets,
    store,
    clock,
    newId,
    files: openFiles(data),
    secrets: new Secrets(data),
    owner,
    url,
    signIns,
    users: new Feeds({ store, clock, newId }, 'notifications'),
    closing: closing.signal,
    transcriber,
  };
  const resources = serveResources(gateway);
  if (samples && isNew) addSamples(resources);
  resources.start();

  server.on('request', (message, response) => void http.handle(message, response));
  server.on('upgrade', (message, connection, head) => void sockets.handle(message, connection, head));
  const workers = toolbox ? new CloudWorkers(gateway, resources.devices, { program: toolbox, data, url }) : null;

  async function end() {
    closing.abort();
    owner.close(); // while the port still belongs to this gateway
    const closed = once(server, 'close');
    server.close();
    server.closeAllConnections();
    await Promise.all([sockets.close(), workers?.close()]);
    await closed;
    store.close();
  }
  let ended: Promise<void> | null = null;

  return {
    port: address.port,
    url,
    /** Returns the client's end of a connection that needs no network. */
    connect() {
      const [near, far] = openWire();
      if (closing.signal.aborted) far.destroy();
      else server.emit('connection', far);
      return near;
    },
    close() {
      ended ??= end();
      return ended;
    },
  };
}
