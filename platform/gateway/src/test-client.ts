import { createHash, randomBytes, randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { onTestFinished } from 'vitest';
import { WebSocket } from 'ws';
import type { Way } from './in-process';
import { keyFile, prove } from './owner-key.mjs';
import { type GatewayOptions, startGateway } from './start-gateway';

const overNetwork: Way = {
  fetch,
  createSocket: (url, protocols) => new WebSocket(url, protocols),
};

/** Starts a gateway that ends with the test. */
export async function openGateway(options: Partial<GatewayOptions> = {}): Promise<string> {
  const { url, close } = await startGateway({ port: 0, data: 'memory', ...options });
  onTestFinished(close);
  return url;
}

const keyOf = (url: string) => readFileSync(keyFile(new URL(url).port), 'utf8');

/** Returns the address of the page on which the gateway's owner signs in. */
export function startPage(url: string, device_id: string, challenge: string, callback = 'vorn://callback'): string {
  const proof = prove(keyOf(url), `sign-in ${challenge}`);
  return `${url}/auth/start?${new URLSearchParams({ device_id, challenge, callback, proof })}`;
}

/**
 * Signs in like the application, up to the code that it exchanges for a token. `person` is the index of the person's
 * link on the page.
 */
export async function askForCode(url: string, person = 0, way = overNetwork) {
  const device_id = randomUUID();
  const verifier = randomBytes(32).toString('base64url');
  const challenge = createHash('sha256').update(verifier).digest('base64url');
  const page = await (await way.fetch(startPage(url, device_id, challenge))).text();
  const [, code] = [...page.matchAll(/href="vorn:\/\/callback\?code=([^"]+)"/g)][person] ?? [];
  return { code, verifier, device_id, hostname: 'test', os: 'linux' };
}

/** Sends a request. Routes that control the gateway also get its key. */
export async function send(url: string, method: string, body?: object, options: RequestInit = {}, way = overNetwork) {
  const headers = new Headers(options.headers);
  if (new URL(url).pathname.startsWith('/_')) headers.set('authorization', keyOf(url).replace('authorization: ', ''));
  const response = await way.fetch(url, { method, body: body && JSON.stringify(body), ...options, headers });
  const text = await response.text();
  return { status: response.status, headers: response.headers, body: /^[{[]/.test(text) ? JSON.parse(text) : text };
}

/** A signed-in user with a device of their own. */
export class TestClient {
  private constructor(
    private readonly url: string,
    readonly token: string,
    readonly deviceId: string,
    private readonly way: Way,
  ) {}

  static async signIn(url: string, person = 0, way = overNetwork) {
    const proof = await askForCode(url, person, way);
    const { body } = await send(`${url}/auth/exchange`, 'POST', proof, {}, way);
    return new TestClient(url, body.token, proof.device_id, way);
  }

  /** Returns the same sign-in for a gateway at another address. */
  at(url: string, way = this.way) {
    return new TestClient(url, this.token, this.deviceId, way);
  }

  call(method: string, path: string, body?: object, signal?: AbortSignal) {
    const headers = { authorization: `Bearer ${this.token}` };
    return send(this.url + path, method, body, { headers, signal }, this.way);
  }

  connect(path: string) {
    return new TestSocket(this.way.createSocket(this.url.replace('http', 'ws') + path, ['bearer', this.token]));
  }

  /** Connects a toolbox for this device. Unless told otherwise, it can only list folders. */
  async connectToolbox(operations = ['fs.list:2']) {
    const toolbox = this.connect('/ws/tools');
    await toolbox.opened;
    toolbox.send({ type: 'hello', name: 'My Box', platform: 'linux', version: '1.0.0', operations });
    await toolbox.until(({ type }) => type === 'registered');
    return toolbox;
  }

  /** Starts a thread, and waits until the agent has finished its first answer. */
  async startThread(prompt: string): Promise<string> {
    const id = randomUUID();
    const feed = this.connect('/ws/notifications');
    await feed.until(({ type }) => type === 'connected');
    await this.call('POST', '/api/tasks', { id, project_id: null, prompt });
    await feed.until(({ type }) => type === 'notification.task_transitioned');
    feed.close();
    return id;
  }
}

// biome-ignore lint/suspicious/noExplicitAny: tests look at whatever comes over the wire
type Frame = any;

export class TestSocket {
  readonly frames: Frame[] = [];
  readonly opened: Promise<void>;
  /** Resolves to the code with which the socket was closed. */
  readonly closed: Promise<number>;
  #heard = () => {};

  constructor(private readonly ws: WebSocket) {
    this.opened = new Promise((resolve) => ws.on('open', resolve));
    this.closed = new Promise((resolve) => ws.on('close', resolve));
    ws.on('error', () => {}); // a close follows
    ws.on('message', (data) => {
      this.frames.push(JSON.parse(data.toString()));
      this.#heard();
    });
  }

  send(frame: object) {
    this.ws.send(JSON.stringify(frame));
  }

  onFrame(listener: (frame: Frame) => void) {
    this.ws.on('message', (data) => listener(JSON.parse(data.toString())));
  }

  answerPings() {
    this.onFrame(({ type, request_id }) => {
      if (type === 'ping') this.send({ type: 'pong', request_id });
    });
  }

  /** Returns the first frame that matches. Waits for it if necessary. */
  async until(fits: (frame: Frame) => boolean): Promise<Frame> {
    for (;;) {
      const frame = this.frames.find(fits);
      if (frame) return frame;
      await new Promise<void>((resolve) => {
        this.#heard = resolve;
      });
    }
  }

  close() {
    this.ws.close();
  }
}
