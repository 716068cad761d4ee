import type { ChildProcessWithoutNullStreams } from 'node:child_process';
import type { Clock } from '@vorn/gateway-api/clock';
import { serverEnvironmentConfig } from '@vorn/gateway-api/environments';
import type { ToolboxConfig } from '@vorn/shared/bridge';
import { messageOf } from '@vorn/shell/message-of';
import { type KickReason, makeLineReader, readProgramLine, type ToolboxControlCommand } from './program';

const INITIAL_RESTART_DELAY_MS = 1_000;
const MAX_RESTART_DELAY_MS = 30_000;
/** After this uptime, a crash no longer counts as a failed start: the next restart comes quickly again. */
const HEALTHY_UPTIME_MS = 60_000;
/** How long a child may take to end before it is killed. While it runs, it serves an account that has signed out. */
const KILL_GRACE_MS = 5_000;

export interface ToolboxSupervisorOptions {
  clock: Clock;
  /** Resolves to a process that has started. */
  spawnToolbox(): Promise<ChildProcessWithoutNullStreams>;
  /** Gets the lines that the toolbox prints. */
  onLog(line: string): void;
}

interface RunningToolbox {
  name: 'running';
  process: ChildProcessWithoutNullStreams;
  startedAt: number;
  /** "shutdown" after it was asked to end. It gets no more commands then. */
  killIntent: 'none' | 'shutdown';
}

type ToolboxChildPhase =
  { name: 'idle' } | { name: 'spawning' } | RunningToolbox | { name: 'restart-pending'; stopTimer(): void };

type ToolboxSupervisorMode = 'active' | 'suspended' | 'shutdown';

/**
 * Keeps one toolbox program running while the application is active and has a gateway address and a token. Starting and
 * ending a program take time, so each checks afterwards whether a program is still wanted.
 */
export class ToolboxSupervisor {
  readonly #options: ToolboxSupervisorOptions;
  #config: ToolboxConfig = { gatewayWsUrl: null, token: null };
  #child: ToolboxChildPhase = { name: 'idle' };
  #mode: ToolboxSupervisorMode = 'active';
  #restartDelayMs = INITIAL_RESTART_DELAY_MS;
  #version: string | null = null;

  constructor(options: ToolboxSupervisorOptions) {
    this.#options = options;
  }

  setConfig(next: ToolboxConfig) {
    const { token } = next;
    const gatewayWsUrl = knownGateway(next.gatewayWsUrl);
    if (gatewayWsUrl === this.#config.gatewayWsUrl && token === this.#config.token) return;
    this.#config = { gatewayWsUrl, token };
    if (this.#mode === 'shutdown') return;
    if (!this.#desired()) {
      this.#restartDelayMs = INITIAL_RESTART_DELAY_MS;
      this.#stopChild();
    } else if (this.#child.name === 'running') {
      this.#sendConfig();
    } else {
      this.#spawnNow();
    }
  }

  handleNetworkOnline() {
    this.#kick('network_online');
  }

  handleSuspend() {
    if (this.#mode === 'shutdown') return;
    this.#mode = 'suspended';
    if (this.#child.name !== 'running') return;
    console.info('[toolbox] suspend: parking child');
    this.#send({ type: 'park', reason: 'suspend' });
  }

  handleResume() {
    if (this.#mode === 'shutdown') return;
    this.#mode = 'active';
    this.#kick('resume');
  }

  /** Ends the child for good. Resolves when it has ended. */
  async shutdown() {
    this.#mode = 'shutdown';
    this.#stopChild();
    const child = this.#child;
    if (child.name === 'running') await new Promise((resolve) => child.process.once('exit', resolve));
  }

  /** Returns the version that the latest child reported, even if it has ended. */
  knownVersion(): string | null {
    return this.#version;
  }

  pid(): number | null {
    return this.#child.name === 'running' ? (this.#child.process.pid ?? null) : null;
  }

  #kick(reason: KickReason) {
    if (this.#mode !== 'active' || !this.#desired()) return;
    if (this.#child.name === 'running') {
      console.info(`[toolbox] kick: ${reason}`);
      this.#send({ type: 'kick', reason });
      return;
    }
    this.#restartDelayMs = INITIAL_RESTART_DELAY_MS;
    if (this.#child.name === 'spawning') return;
    console.info(`[toolbox] kick (${reason}): spawning missing child`);
    this.#spawnNow();
  }

  #desired() {
    const { gatewayWsUrl, token } = this.#config;
    if (!gatewayWsUrl || !token) return null;
    return { gatewayWsUrl, token };
  }

  #stopChild() {
    const child = this.#child;
    if (child.name === 'restart-pending') {
      child.stopTimer();
      this.#child = { name: 'idle' };
    } else if (child.name === 'running' && child.killIntent === 'none') {
      child.killIntent = 'shutdown';
      child.process.kill('SIGTERM');
      const stopTimer = this.#options.clock.after(KILL_GRACE_MS, () => child.process.kill('SIGKILL'));
      child.process.once('exit', stopTimer);
    }
  }

  /** Starts the program now, also if a restart is only planned for later. */
  #spawnNow() {
    if (this.#child.name === 'restart-pending') {
      this.#child.stopTimer();
      this.#child = { name: 'idle' };
    }
    void this.#spawnChild();
  }

  async #spawnChild() {
    if (this.#child.name !== 'idle' || this.#mode !== 'active' || !this.#desired()) return;
    this.#child = { name: 'spawning' };
    let process: ChildProcessWithoutNullStreams;
    try {
      process = await this.#options.spawnToolbox();
    } catch (error) {
      this.#child = { name: 'idle' };
      console.error(`[toolbox] spawn failed: ${messageOf(error)}`);
      this.#scheduleRestart();
      return;
    }
    const child: RunningToolbox = {
      name: 'running',
      process,
      startedAt: this.#options.clock.now(),
      killIntent: 'none',
    };
    this.#listen(child);
    this.#child = child;
    if (this.#mode !== 'active' || !this.#desired()) {
      console.info('[toolbox] discarding child spawned during shutdown/sign-out/suspend');
      this.#stopChild();
      return;
    }
    this.#sendConfig();
  }

  #listen(child: RunningToolbox) {
    const { onLog } = this.#options;
    const { process } = child;
    process.stdout.on(
      'data',
      makeLineReader((line) => {
        const { text, version } = readProgramLine(line);
        if (version !== undefined) this.#version = version;
        onLog(text);
      }),
    );
    process.stderr.on('data', makeLineReader(onLog));
    process.stdin.on('error', (error) => console.warn(`[toolbox] stdin error: ${error.message}`));
    process.on('error', (error) => console.error(`[toolbox] process error: ${error.message}`));
    process.once('exit', (code, signal) => this.#handleExit(child, `exited code=${code} signal=${signal}`));
  }

  #handleExit(child: RunningToolbox, detail: string) {
    const uptime = this.#options.clock.now() - child.startedAt;
    console.info(`[toolbox] ${detail} uptime=${uptime}ms`);
    this.#child = { name: 'idle' };
    if (child.killIntent === 'shutdown') {
      // The user may have signed in again while the child was ending.
      void this.#spawnChild();
      return;
    }
    if (uptime >= HEALTHY_UPTIME_MS) this.#restartDelayMs = INITIAL_RESTART_DELAY_MS;
    this.#scheduleRestart();
  }

  #scheduleRestart() {
    if (this.#mode === 'shutdown' || !this.#desired()) return;
    const delay = this.#restartDelayMs;
    console.info(`[toolbox] restarting in ${delay}ms`);
    const stopTimer = this.#options.clock.after(delay, () => {
      this.#child = { name: 'idle' };
      void this.#spawnChild();
    });
    this.#child = { name: 'restart-pending', stopTimer };
    this.#restartDelayMs = Math.min(delay * 2, MAX_RESTART_DELAY_MS);
  }

  #sendConfig() {
    const config = this.#desired();
    if (!config) return;
    this.#send({ type: 'config.set', gateway_url: `${config.gatewayWsUrl}/ws/tools`, token: config.token });
  }

  #send(command: ToolboxControlCommand) {
    if (this.#child.name !== 'running' || this.#child.killIntent === 'shutdown') return;
    const { stdin } = this.#child.process;
    if (stdin.writable) stdin.write(`${JSON.stringify(command)}\n`);
  }
}

/**
 * Returns the address if it is one of the client's own gateways, else null. The toolbox runs whatever its gateway asks
 * for, so a page must not choose another one.
 */
function knownGateway(wsBaseURL: string | null) {
  if (!wsBaseURL) return null;
  if (Object.values(serverEnvironmentConfig).some((environment) => environment.wsBaseURL === wsBaseURL))
    return wsBaseURL;
  console.warn('[security] blocked toolbox configuration with an unknown gateway');
  return null;
}
