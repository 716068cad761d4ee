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

/** A gateway that ends with the test. */
export async function openGateway(options: Partial<GatewayOptions> = {}): Promise<string> {
  const { url, close } = await startGateway({ port: 0, data: 'memory', ...options });
  onTestFinished(close);
  return url;
}

const keyOf = (url: string) => readFileSync(keyFile(new URL(url).port), 'utf8');

/** The page on which the owner of the gateway signs in. */
export function startPage(url: string, device_id: string, challenge: string, callback = 'vorn://callback'): string {
  const proof = prove(keyOf(url), `sign-in ${challenge}`);
  return `${url}/auth/start?${new URLSearchParams({ device_id, challenge, callback, proof })}`;
}

/** Signs in as the application does, up to the proof that earns the token. `person` counts the links of the page. */
export async function askForCode(url: string, person = 0, way = overNetwork) {
  const device_id = randomUUID();
  const verifier = randomBytes(32).toString('base64url');
  const challenge = createHash('sha256').update(verifier).digest('base64url');
  const page = await (await way.fetch(startPage(url, device_id, challenge))).text();
  const [, code] = [...page.matchAll(/href="vorn:\/\/callback\?code=([^"]+)"/g)][person] ?? [];
  return { code, verifier, device_id, hostname: 'test', os: 'linux' };
}

/** Takes the key along to the routes that ask for it. */
export async function send(url: string, method: string, body?: object, options: RequestInit = {}, way = overNetwork) {
  const headers = new Headers(options.headers);
  if (new URL(url).pathname.startsWith('/_')) headers.set('authorization', keyOf(url).replace('authorization: ', ''));
  const response = await way.fetch(url, { method, body: body && JSON.stringify(body), ...options, headers });
  const text = await response.text();
  return { status: response.status, headers: response.headers, body: /^[{[]/.test(text) ? JSON.parse(text) : text };
}

/** One signed-in person, on a device of their own. */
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

  /** The same sign-in at a gateway that runs elsewhere by now. */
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

  /** This device's toolbox, which can list folders unless it can do something else. */
  async connectToolbox(operations = ['fs.list:2']) {
    const toolbox = this.connect('/ws/tools');
    await toolbox.opened;
    toolbox.send({ type: 'hello', name: 'My Box', platform: 'linux', version: '1.0.0', operations });
    await toolbox.until(({ type }) => type === 'registered');
    return toolbox;
  }

  /** A thread in which the agent is done with its first answer. */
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
  /** The code with which the socket closed. */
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

  /** The first frame that fits, be it here already or still to come. */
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
