import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { Device, Devices } from './resources/devices';
import type { Gateway } from './server/gateway';

const RESTART_MS = 1000;

interface Options {
  /** The path of the built toolbox program. */
  program: string;
  /** The state's file, or "memory". The folders of the workers lie beside that file. */
  data: string;
  url: string;
}

/** Gives every user who signs in a cloud worker: a toolbox program on this machine, with a home folder of its own. */
export class CloudWorkers {
  readonly #folder: string;
  readonly #processes = new Map<string, ChildProcess>();
  #isClosing = false;

  constructor(
    private readonly gateway: Pick<Gateway, 'signIns' | 'clock'>,
    private readonly devices: Devices,
    private readonly options: Options,
  ) {
    const { data } = options;
    if (data !== 'memory') mkdirSync(`${data}.workers`, { recursive: true, mode: 0o700 });
    this.#folder = realpathSync(data === 'memory' ? mkdtempSync(join(tmpdir(), 'vorn-workers-')) : `${data}.workers`);
    const { records } = devices;
    for (const userId of records.owners()) for (const device of records.list(userId)) this.#start(userId, device);
    records.onChange((userId, device) => this.#start(userId, device));
    records.onRemove((_, { device_id }) => this.#processes.get(device_id)?.kill());
    gateway.signIns.onSignIn(({ userId }) => devices.lendWorker(userId));
  }

  async close() {
    this.#isClosing = true;
    const running = [...this.#processes.values()].filter((worker) => worker.exitCode === null && !worker.signalCode);
    const ends = running.map((worker) => once(worker, 'exit'));
    for (const worker of running) worker.kill();
    await Promise.all(ends);
    if (this.options.data === 'memory') rmSync(this.#folder, { recursive: true, force: true, maxRetries: 5 });
  }

  /** Starts a device's program, if the device is a cloud worker that isn't running yet. */
  #start(userId: string, { device_id: deviceId, is_worker }: Device) {
    if (!is_worker || this.#processes.has(deviceId) || this.#isClosing) return;
    const { signIns, clock } = this.gateway;
    const home = join(this.#folder, userId);
    mkdirSync(home, { recursive: true, mode: 0o700 });
    const worker = spawn(process.execPath, [this.options.program, '--supervised'], {
      cwd: home,
      env: environmentAt(home),
      stdio: ['pipe', 'ignore', 'inherit'],
    });
    this.#processes.set(deviceId, worker);
    worker.on('error', (error) => console.error('A cloud worker failed:', error.message));
    worker.stdin.on('error', () => {}); // the worker has ended, and "exit" follows
    worker.on('exit', () => {
      if (this.#isClosing) return;
      clock.after(RESTART_MS, () => {
        this.#processes.delete(deviceId);
        const device = this.devices.records.find(userId, deviceId);
        if (device) this.#start(userId, device);
      });
    });

    const device = { userId, deviceId };
    signIns.revoke(device); // the token of its last run
    const gateway_url = `${this.options.url.replace('http', 'ws')}/ws/tools`;
    // The worker ends when this stream closes, also if the gateway is killed.
    worker.stdin.write(`${JSON.stringify({ type: 'config.set', gateway_url, token: signIns.issueToken(device) })}\n`);
  }
}

/**
 * Returns the variables that programs need to run, without any that lead to the files, keys or settings of the account
 * that runs the gateway.
 */
function environmentAt(home: string): NodeJS.ProcessEnv {
  const { PATH, LANG, TZ, SystemRoot } = process.env;
  // Keeps git from taking a repository around this folder for one of the worker's.
  return { PATH, LANG, TZ, SystemRoot, HOME: home, USERPROFILE: home, GIT_CEILING_DIRECTORIES: dirname(home) };
}
