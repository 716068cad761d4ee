import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import type { Fault } from '@vorn/gateway/frame/faults';
import { type Browser, chromium, type Page } from 'playwright';

const root = resolve(import.meta.dirname, '../..');

export interface LaunchOptions {
  /** A folder of user data to start with and to keep; without one the run gets a new folder and removes it. */
  profile?: string;
  /** A file with the gateway's data; without one the gateway keeps them in memory. */
  gatewayData?: string;
  /** Opens a real window; needs a display. */
  headful?: boolean;
  /** Further arguments, for example a link. */
  args?: string[];
  /** Further variables of the environment. */
  env?: NodeJS.ProcessEnv;
}

/** As the gateway takes it: `platform/gateway/README.md` shows some. */
type FaultRequest = { match: string } & Partial<Omit<Fault, 'match'>>;

/** The whole application as a user has it: gateway, main process, toolbox and window. */
export interface Application {
  /** The first window. */
  page: Page;
  /** Takes hold of the window anew; the one of before is lost once its page has crashed. */
  attach(): Promise<Page>;
  /** Base address of the local gateway. */
  gateway: string;
  profile: string;
  /** The process of `./start`. */
  process: ChildProcess;
  /** What the application has written to standard error so far. */
  log(): string;
  fault(fault: FaultRequest): Promise<void>;
  clearFaults(): Promise<void>;
  /** Starts a scenario of the scripted agent in a thread. */
  runAgent(threadId: string, scenario: string): Promise<void>;
  close(): Promise<void>;
}

export async function launch(options: LaunchOptions = {}): Promise<Application> {
  const profile = options.profile ?? (await mkdtemp(join(tmpdir(), 'vorn-')));
  const home = join(profile, 'home'); // the agent writes there, and so does the desktop
  await mkdir(home, { recursive: true });
  const started = spawn(
    process.execPath,
    [
      join(root, 'scripts/start.mjs'),
      ...['--profile', profile, '--gateway-port', '0', '--gateway-data', options.gatewayData ?? 'memory'],
      '--test-port',
      ...(options.headful ? [] : ['--headless']),
      ...(options.args ?? []),
    ],
    {
      env: { ...process.env, HOME: home, USERPROFILE: home, XDG_CONFIG_HOME: join(home, '.config'), ...options.env },
      stdio: ['ignore', 'pipe', 'pipe'],
    },
  );
  let log = '';
  started.stderr.setEncoding('utf8').on('data', (text: string) => {
    log += text;
  });
  const ended = new Promise<void>((done) => started.once('exit', () => done()));

  const { gateway, devtools } = await new Promise<{ gateway: string; devtools: string }>((found, failed) => {
    createInterface({ input: started.stdout }).once('line', (line) => found(JSON.parse(line)));
    void ended.then(() => failed(new Error(`The application ended before its window showed.\n${log}`)));
  });
  const clients: Browser[] = [];
  const attach = async () => {
    const client = await chromium.connectOverCDP(devtools);
    clients.push(client);
    const page = client.contexts()[0]?.pages()[0];
    if (!page) throw new Error('The application has no window.');
    return page;
  };

  const post = async (path: string, body: unknown, method = 'POST') => {
    const response = await fetch(gateway + path, {
      method,
      headers: { 'content-type': 'application/json' },
      body: method === 'POST' ? JSON.stringify(body) : undefined,
    });
    if (!response.ok) throw new Error(`${method} ${path}: ${response.status} ${await response.text()}`);
  };

  return {
    page: await attach(),
    attach,
    gateway,
    profile,
    process: started,
    log: () => log,
    fault: (fault) => post('/_faults', fault),
    clearFaults: () => post('/_faults', null, 'DELETE'),
    runAgent: (threadId, scenario) => post('/_agent', { threadId, scenario }),
    async close() {
      started.kill('SIGTERM');
      await ended;
      await Promise.all(clients.map((client) => client.close()));
      if (!options.profile) await rm(profile, { recursive: true, force: true });
    },
  };
}

/** The ids and command lines of all processes that the given one has started, and those have started. */
export function descendantsOf(pid: number) {
  const all = execFileSync('ps', ['-eo', 'pid=,ppid=,args='], { encoding: 'utf8' })
    .trim()
    .split('\n')
    .map((line) => /^\s*(\d+)\s+(\d+)\s+(.*)$/.exec(line)?.slice(1) ?? [])
    .map(([id, parent, command]) => ({ id: Number(id), parent: Number(parent), command: String(command) }));
  const below = (pid: number): typeof all =>
    all.filter(({ parent }) => parent === pid).flatMap((child) => [child, ...below(child.id)]);
  return below(pid);
}
