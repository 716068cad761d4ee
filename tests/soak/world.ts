import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { TestClient } from '@vorn/gateway/test-client';
import { startTestBus } from '@vorn/shell/desktop/test-bus';
import { type Application, descendantsOf, launch } from '../app/launch';
import { Person } from '../app/page';
import { openRelay, type Relay } from '../app/relay';
import { until, wait } from './time';
import { type WatchedProcess, watchProcess } from './watched-process';

const LOGIN_MANAGER = 'org.freedesktop.login1';
/**
 * How soon connections must work again after a sleep. Without the system's signal that the machine woke up, a dead
 * connection is noticed only after 40 seconds or more.
 */
const WAKING_MS = 30_000;
/**
 * How long a single step may take. Some fail, for example when a prompt takes the composer's place, and are then
 * repeated. On a busy machine, the first steps after a crash take more than half a minute.
 */
const STEP_MS = 90_000;
/** How long a window that is back may take to show something, before the test connects to it anew. */
const ANSWER_MS = 20_000;

/**
 * The application, its gateway as a process of its own, the network between them, and the system, which can send the
 * machine to sleep.
 */
export interface World {
  /** The folder with all files of the run. */
  folder: string;
  application: Application;
  relay: Relay;
  /** The same person on another device, with a network that never fails. */
  elsewhere: TestClient;
  /** By name: "main", "toolbox", "gateway". */
  processes: ReadonlyMap<string, WatchedProcess>;
  sleep(ms: number): Promise<void>;
  crashPage(): Promise<void>;
  close(): Promise<void>;
}

export async function openWorld(): Promise<World> {
  const folder = await mkdtemp(join(tmpdir(), 'soak-'));
  const { gateway, port, inspector } = await startGateway(join(folder, 'gateway'));
  const relay = await openRelay(port);
  const bus = await startTestBus();
  const login = await bus.startProgram(LOGIN_MANAGER);
  const tellOfSleep = (begins: boolean) =>
    login.sendSignal('/org/freedesktop/login1', `${LOGIN_MANAGER}.Manager`, 'PrepareForSleep', 'b', [begins]);

  const application = await launch({
    profile: join(folder, 'profile'),
    gateway: `http://127.0.0.1:${relay.port}`,
    env: { NODE_OPTIONS: '--inspect=0', DBUS_SYSTEM_BUS_ADDRESS: bus.address },
  });
  await new Person(application).threads().waitFor();
  application.page.setDefaultTimeout(STEP_MS);
  await until('the toolbox has connected', () => application.log().includes('[toolbox] state: registered'));
  const inspectors = [...application.log().matchAll(/Debugger listening on (\S+)/g)].map(([, address]) =>
    String(address),
  );
  // Where the gateway is slow to answer, the start tries one of its own, which has ended by now.
  const tries = await Promise.allSettled([inspector, ...inspectors].map(watchProcess));
  const watched = tries.flatMap((one) => (one.status === 'fulfilled' ? one.value : []));
  const processes = new Map(
    watched.flatMap((one) => {
      const part = /out\/(\w+)\/index\.js$/.exec(one.script)?.[1];
      return part ? [[part, one] as const] : [];
    }),
  );
  for (const part of ['main', 'toolbox', 'gateway']) {
    if (!processes.has(part)) throw new Error(`The process "${part}" has ended already:\n${application.log()}`);
  }

  const lookAgain = () =>
    until('the window is back', async () => {
      try {
        application.page = await application.attach();
        application.page.setDefaultTimeout(STEP_MS);
        const person = new Person(application);
        // A connection to a page that was only just being made stays without an answer.
        await person.threads().or(person.signedOut()).waitFor({ timeout: ANSWER_MS });
        if (await person.signedOut().isVisible()) await person.signIn();
        return await person.threads().isVisible();
      } catch {
        return false; // the window is not there yet
      }
    });

  return {
    folder,
    application,
    relay,
    elsewhere: await TestClient.signIn(`http://127.0.0.1:${port}`),
    processes,
    async sleep(ms) {
      const isConnected = () => ['/ws/notifications', '/ws/tools'].every((path) => relay.webSockets().includes(path));
      await until('window and toolbox are connected before the sleep', isConnected);
      const before = await openConnections(relay);
      tellOfSleep(true);
      await wait(300);
      relay.lose();
      relay.hold();
      const asleep = descendantsOf(application.process.pid as number).map(({ id }) => id);
      const signal = (name: NodeJS.Signals) => {
        for (const id of asleep) process.kill(id, name);
      };
      signal('SIGSTOP');
      await wait(ms);
      signal('SIGCONT');
      tellOfSleep(false);
      await wait(500); // the network comes back a moment later
      relay.heal();
      const hasAllAgain = () => {
        const sound = relay.soundWebSockets();
        return sound.length === relay.webSockets().length && before.every((path) => sound.includes(path));
      };
      await until(`there are sound connections again after the sleep: ${before.join(', ')}`, hasAllAgain, WAKING_MS);
      await lookAgain(); // the sleep has closed all of the browser's connections, including the test's
    },
    async crashPage() {
      const { page } = application;
      const session = await page.context().newCDPSession(page);
      const crashed = page.waitForEvent('crash');
      void session.send('Page.crash').catch(() => {}); // the crashed page doesn't answer
      await crashed;
      await lookAgain();
    },
    async close() {
      for (const one of watched) one.close();
      await application.close();
      relay.close();
      gateway.stdin?.end();
      await bus.close();
      await rm(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

/**
 * Returns the connections once they stay the same for a second: some may be about to close, like that of a thread which
 * was left a moment ago.
 */
async function openConnections(relay: Relay) {
  for (;;) {
    const paths = relay.webSockets();
    await wait(1000);
    if (String(relay.webSockets()) === String(paths)) return paths;
  }
}

/** Starts the gateway in a process of its own, so that its memory can be measured. */
export async function startGateway(data: string) {
  const program = resolve(import.meta.dirname, '../../out/gateway/index.js');
  const gateway: ChildProcess = spawn(
    process.execPath,
    ['--inspect=0', program, '--supervised', '--empty', '--port', '0', '--data', data],
    { stdio: ['pipe', 'pipe', 'pipe'] },
  );
  let log = '';
  gateway.stderr?.setEncoding('utf8').on('data', (text: string) => {
    log += text;
  });
  const port = await new Promise<number>((found, failed) => {
    if (gateway.stdout) createInterface({ input: gateway.stdout }).once('line', (line) => found(JSON.parse(line).port));
    gateway.once('exit', () => failed(new Error(`The gateway ended before it listened.\n${log}`)));
  });
  return { gateway, port, inspector: /Debugger listening on (\S+)/.exec(log)?.[1] ?? '' };
}
