/*
 * Simulates one person's computer: it signs in, answers the agent's tool calls, and opens and
 * closes windows. `signIn` comes first, since `startToolbox` puts the current token into its
 * socket and a window reads it through `readToken`. The device id, clock error, storage and
 * expired tokens belong to the machine and last, while each `openWindow` builds a new `Network`
 * and `PageClock`. `signIn`, `call` and the toolbox go straight through `world.way`, so the
 * troubles of a page's `Network` don't touch them.
 */
import { createHash, randomUUID } from 'node:crypto';
import { createIds } from '@vorn/gateway/server/ids';
import { startPage } from '@vorn/gateway/test-client';
import { answerAsDevice, operations } from '@vorn/gateway/test-device';
import { Network, type World } from './network';
import { PageClock } from './virtual-time';
import type * as windowModule from './window';

interface Page {
  network: Network;
  clock: PageClock;
  window: windowModule.OpenWindow;
}

/** A person's computer. It outlives its window, and keeps what is stored. */
export class Machine {
  readonly expiredTokens = new Set<string>();
  page: Page | null = null;
  readonly newId: () => string;
  readonly #deviceId: string;
  readonly #aheadMs: number;
  readonly #storage: ReturnType<typeof windowModule.createMemoryStorage>;
  #token = '';

  constructor(
    readonly name: string,
    /** The person's place in the list on the sign-in page. */
    readonly person: number,
    readonly world: World,
    private readonly code: typeof windowModule,
  ) {
    const { dice } = world;
    this.newId = createIds(dice.next);
    this.#deviceId = this.newId();
    // Fixed for the machine's life, so a reopened window is wrong by the same amount. With 120000,
    // the page's `now()` reads two minutes ahead of the world's time, while its timers still fire
    // on the world's time.
    this.#aheadMs = dice.hits(0.5) ? Math.round(dice.between(-300_000, 300_000)) : 0;
    this.#storage = code.createMemoryStorage();
  }

  /** Gets a new token. The old one expires. */
  async signIn() {
    const verifier = randomUUID(); // the application keeps the verifier to itself
    const challenge = createHash('sha256').update(verifier).digest('base64url');
    const page = await (await this.world.way.fetch(startPage(this.world.url, this.#deviceId, challenge))).text();
    // Person 0 takes the first link on the page, person 1 the second. Past the last link `code` is
    // undefined, and `JSON.stringify` drops it from the grant.
    const [, code] = [...page.matchAll(/vorn:\/\/callback\?code=([^"]+)"/g)][this.person] ?? [];
    const grant = { code, verifier, device_id: this.#deviceId };
    const { token } = (await this.call('POST', '/auth/exchange', grant)) as { token: string };
    // Must happen before `#token` is overwritten. The page's `Network` looks into this same set
    // and sends "expired" in place of a token it finds there.
    if (this.#token) this.expiredTokens.add(this.#token);
    this.#token = token;
  }

  /** Calls the gateway without the window, over a network that never fails. */
  async call(method: string, path: string, body?: object): Promise<unknown> {
    const headers = { authorization: `Bearer ${this.#token}` };
    const answer = await this.world.way.fetch(this.world.url + path, { method, headers, body: JSON.stringify(body) });
    const text = await answer.text();
    if (!answer.ok) throw new Error(text);
    return text ? JSON.parse(text) : null;
  }

  /** Lets the agent work on this machine. */
  startToolbox() {
    const { url, way, time } = this.world;
    const toolbox = way.createSocket(`${url.replace('http', 'ws')}/ws/tools`, ['bearer', this.#token]);
    const send = (frame: object) => toolbox.send(JSON.stringify(frame));
    toolbox.on('open', () => send({ type: 'hello', name: this.name, platform: 'linux', version: '1.0.0', operations }));
    const after = (ms: number, task: () => void) => void time.after(ms, task);
    toolbox.on('message', (data) => answerAsDevice(JSON.parse(String(data)), { send, after }));
  }

  rename(friendly_name: string) {
    return this.call('PATCH', `/api/devices/${this.#deviceId}`, { friendly_name });
  }

  openWindow(): Page {
    const { url, time, dice, journal } = this.world;
    const network = new Network(this.world, this);
    const clock = new PageClock(time, this.#aheadMs);
    const window = this.code.openWindow({
      url,
      network,
      clock,
      deviceId: this.#deviceId,
      random: dice.next,
      newId: this.newId,
      cursorStorage: this.#storage,
      // A function, so that an open window can get the new token after another `signIn`.
      readToken: () => this.#token,
      log: (what) => journal.add(this.name, what),
    });
    this.page = { network, clock, window };
    return this.page;
  }

  /** The page goes without notice, as when its process is killed. */
  closeWindow() {
    // With the clock ended, timers still pending come due without running their tasks. Ending the
    // network closes the sockets in use and leaves requests under way unanswered for good.
    this.page?.clock.end();
    this.page?.network.end();
    this.page = null;
  }
}
