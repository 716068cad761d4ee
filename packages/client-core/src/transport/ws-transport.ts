import { type Clock, systemClock } from '@vorn/gateway-api/clock';
import { alwaysOnline, type Connectivity } from './connectivity';

/**
 * What a loss means for the owner: the transport reopens by itself; it waits for `rearm` after a new token; or it has
 * stopped, and only `rearm` or another `connect` revives it.
 */
export type DisconnectKind = 'reconnecting' | 'paused' | 'terminal';

export interface WsTransportOptions {
  clientVersion: string;
  connectivity?: Connectivity;
  /** Longest wait after a socket that the gateway opened and soon closed, before jitter, in milliseconds. */
  maxReconnectDelay?: number;
  /** Longest silence on an open socket; 0 allows any. */
  livenessTimeoutMs?: number;
  /** Longest wait for a socket to open; 0 allows any. */
  connectTimeoutMs?: number;
  clock?: Clock;
  /** Uniform in [0, 1). */
  random?: () => number;
  createSocket?: (url: string, protocols: string[]) => WebSocket;
}

/** Closes the sockets of a client that the gateway no longer serves. */
export const CLIENT_RETIRED_CLOSE_CODE = 4426;
/** Close codes that stop the transport. The first two stand for "not allowed" and "no such thread". */
export const FATAL_CLOSE_CODES: ReadonlySet<number> = new Set([4003, 4004, CLIENT_RETIRED_CLOSE_CODE]);
/** Close codes for a token that is missing or no longer valid. */
export const AUTH_CLOSE_CODES: ReadonlySet<number> = new Set([4001]);

const LIVENESS_CLOSE_CODE = 4100;
const baseReconnectDelay = 1000;
/** Longest wait while no socket opens, before jitter. A gateway out of reach is not burdened by further attempts. */
const MAX_UNREACHED_DELAY_MS = 30_000;
/** Sockets reopen at random times within this period after sleep. Otherwise, those of all threads would open at once. */
const RESUME_SPREAD_MS = 250;
/**
 * Sockets that close sooner count as closed at once, as by an overloaded gateway. On a bad network, many sockets live
 * for only a few seconds, and people use each of them.
 */
const BRIEF_MS = 1000;

const noTimer = () => {};

/**
 * One reconnecting socket to the gateway, carrying JSON text frames.
 *
 * A browser's socket hides a lot. A link whose far end is gone looks open for minutes, even after it was closed here; a
 * handshake that is stuck causes no event; and sleep leaves both behind. So there is a deadline for opening, a limit on
 * silence (the gateway sends pings) and a new socket after every wake-up. A socket that the transport gives up is
 * detached first: no event of it can arrive later, and the transport itself reports the loss to its owner.
 */
export class WsTransport {
  /** Called with each parsed frame. Pings are answered here and not passed on. */
  onMessage: ((value: unknown) => void) | null = null;
  onConnect: (() => void) | null = null;
  /** `code` is absent when the transport dropped the socket for a reason of its own. */
  onDisconnect: ((code: number | undefined, reason: string, kind: DisconnectKind) => void) | null = null;

  private readonly options: Required<WsTransportOptions>;
  private ws: WebSocket | null = null;
  private buildURL: (() => string) | null = null;
  private getToken: (() => string | null) | null = null;
  /** The token with which the socket was opened. */
  private usedToken: string | null | undefined;
  private shouldReconnect = true;
  /** Attempts in a row that opened no socket. */
  private failedAttempts = 0;
  /** Sockets in a row that closed as soon as they had opened. */
  private briefSockets = 0;
  /** Whether an answer to another request may still cut the present wait short. */
  private mayHurry = true;
  private stopReconnectTimer = noTimer;
  private stopLivenessTimer = noTimer;
  private stopConnectTimer = noTimer;
  private stopBriefTimer = noTimer;
  private lastFrameAt = 0;
  private unsubscribeNetwork: (() => void) | null = null;
  private unsubscribePower: (() => void) | null = null;
  private unsubscribeAnswers: (() => void) | null = null;

  constructor(options: WsTransportOptions) {
    this.options = {
      connectivity: alwaysOnline,
      maxReconnectDelay: 30_000,
      livenessTimeoutMs: 90_000,
      connectTimeoutMs: 15_000,
      clock: systemClock,
      random: Math.random,
      createSocket: (url, protocols) => new WebSocket(url, protocols),
      ...options,
    };
  }

  /** Both functions are asked again for every socket. */
  connect(buildURL: () => string, getToken: () => string | null) {
    this.teardownSocket();
    this.buildURL = buildURL;
    this.getToken = getToken;
    const { connectivity } = this.options;
    this.unsubscribeNetwork ??= connectivity.onOnlineChange((online) => {
      if (online) this.requestConnection();
      else this.dropSocket('offline');
    });
    this.unsubscribePower ??= connectivity.onResume(() => this.handleResume());
    this.unsubscribeAnswers ??= connectivity.onAnswer(() => this.handleAnswer());
    this.rearm();
  }

  /** Ends the transport; the owner is not called back. */
  disconnect() {
    this.teardownSocket();
    this.shouldReconnect = false;
    this.buildURL = null;
    this.getToken = null;
    this.unsubscribeNetwork?.();
    this.unsubscribePower?.();
    this.unsubscribeAnswers?.();
    this.unsubscribeNetwork = null;
    this.unsubscribePower = null;
    this.unsubscribeAnswers = null;
  }

  /** Connects now instead of after the back-off. Does nothing while there is a socket. */
  requestConnection() {
    if (!this.buildURL || !this.shouldReconnect || this.ws || !this.isOnline()) return;
    this.forgetFailures();
    this.openSocket();
  }

  /** Call this after the token has changed. A transport that has paused or stopped connects again; an open socket stays. */
  rearm() {
    if (!this.buildURL) return;
    this.shouldReconnect = true;
    this.requestConnection();
  }

  /** The message is lost when the socket is not open. */
  send(message: unknown) {
    if (this.ws && this.ws.readyState === this.ws.OPEN) this.ws.send(JSON.stringify(message));
  }

  isOnline() {
    return this.options.connectivity.isOnline();
  }

  private openSocket() {
    if (!this.buildURL) return;
    this.stopReconnectTimer();
    const url = this.buildURL();
    const query = new URLSearchParams({ client_version: this.options.clientVersion });
    const token = this.getToken?.();
    this.usedToken = token;
    let ws: WebSocket;
    try {
      ws = this.options.createSocket(`${url}${url.includes('?') ? '&' : '?'}${query}`, token ? ['bearer', token] : []);
    } catch (error) {
      // The browser quotes a subprotocol that it refuses, which is the token.
      const text = token ? String(error).replaceAll(token, '[REDACTED]') : String(error);
      console.error('[ws-transport] WebSocket constructor threw — aborting', text);
      this.shouldReconnect = false;
      this.onDisconnect?.(undefined, 'invalid token format', 'terminal');
      return;
    }
    this.ws = ws;
    this.failedAttempts += 1;
    this.armConnectDeadline();
    ws.onopen = () => {
      this.stopConnectTimer();
      this.failedAttempts = 0;
      this.briefSockets += 1;
      this.stopBriefTimer = this.options.clock.after(BRIEF_MS, () => this.forgetFailures());
      this.lastFrameAt = this.options.clock.monotonicNow();
      this.armLiveness();
      this.onConnect?.();
      this.options.connectivity.tellOfAnswer();
    };
    ws.onmessage = (event) => {
      this.lastFrameAt = this.options.clock.monotonicNow();
      this.handleData(event.data);
    };
    ws.onclose = (event) => this.handleClose(event.code, event.reason);
  }

  private handleData(data: unknown) {
    let value: unknown;
    try {
      value = JSON.parse(String(data));
    } catch {
      return; // not a frame of ours
    }
    if (isPing(value)) {
      const { request_id } = value;
      this.send({ type: 'pong', request_id: typeof request_id === 'string' ? request_id : '' });
    } else {
      this.onMessage?.(value);
    }
  }

  private handleClose(code: number, reason: string) {
    this.teardownSocket();
    if (FATAL_CLOSE_CODES.has(code)) {
      console.error(`[ws-transport] fatal close ${code}: ${reason} — not retrying`);
      this.shouldReconnect = false;
      this.onDisconnect?.(code, reason, 'terminal');
    } else if (AUTH_CLOSE_CODES.has(code) && this.getToken?.() === this.usedToken) {
      console.warn(`[ws-transport] auth close ${code}: ${reason} — pausing until token changes`);
      this.shouldReconnect = false;
      this.onDisconnect?.(code, reason, 'paused');
    } else {
      this.scheduleReconnect();
      this.onDisconnect?.(code, reason, 'reconnecting');
    }
  }

  /** Tries once during each wait: the gateway may answer requests and yet refuse sockets. */
  private handleAnswer() {
    if (this.ws || this.failedAttempts === 0 || !this.shouldReconnect || !this.mayHurry || !this.isOnline()) return;
    this.openSocket();
    this.mayHurry = false;
  }

  private handleResume() {
    if (!this.buildURL || !this.shouldReconnect) return;
    this.forgetFailures();
    this.dropSocket('resume', () => this.reopenAfter(this.options.random() * RESUME_SPREAD_MS));
  }

  private scheduleReconnect() {
    const longest = this.failedAttempts > 0 ? MAX_UNREACHED_DELAY_MS : this.options.maxReconnectDelay;
    const doublings = Math.max(this.failedAttempts + this.briefSockets - 1, 0);
    this.reopenAfter(Math.min(baseReconnectDelay * 2 ** doublings, longest) * (0.5 + this.options.random()));
  }

  private forgetFailures() {
    this.failedAttempts = 0;
    this.briefSockets = 0;
    this.mayHurry = true;
  }

  /** Opens a socket after a delay. If the network is down by then, its return opens the socket instead. */
  private reopenAfter(delayMs: number) {
    this.stopReconnectTimer();
    this.stopReconnectTimer = this.options.clock.after(delayMs, () => {
      this.mayHurry = true;
      if (this.isOnline()) this.openSocket();
    });
  }

  /**
   * Closes the socket after too long a silence. Hundreds of frames may arrive each second, so they only note their
   * time, and the timer checks it at its end.
   */
  private armLiveness(delayMs = this.options.livenessTimeoutMs) {
    const { clock, livenessTimeoutMs } = this.options;
    if (livenessTimeoutMs <= 0) return;
    this.stopLivenessTimer = clock.after(delayMs, () => {
      const leftMs = this.lastFrameAt + livenessTimeoutMs - clock.monotonicNow();
      if (leftMs > 0) return this.armLiveness(leftMs);
      console.warn(`[ws-transport] liveness timeout (${livenessTimeoutMs}ms with no inbound frame) — force-closing`);
      const reason = 'liveness-timeout';
      this.teardownSocket(LIVENESS_CLOSE_CODE, reason);
      this.handleClose(LIVENESS_CLOSE_CODE, reason);
    });
  }

  private armConnectDeadline() {
    const { clock, connectTimeoutMs } = this.options;
    if (connectTimeoutMs <= 0) return;
    this.stopConnectTimer = clock.after(connectTimeoutMs, () => {
      console.warn(`[ws-transport] connect timeout (${connectTimeoutMs}ms without handshake) — retrying`);
      this.dropSocket('connect-timeout', () => this.scheduleReconnect());
    });
  }

  /** Schedules the next socket before telling the owner of the loss, since the owner may end the transport in response. */
  private dropSocket(reason: string, reopen?: () => void) {
    const existed = this.ws !== null;
    this.teardownSocket();
    reopen?.();
    if (existed) this.onDisconnect?.(undefined, reason, 'reconnecting');
  }

  private teardownSocket(code?: number, reason?: string) {
    this.stopReconnectTimer();
    this.stopLivenessTimer();
    this.stopConnectTimer();
    this.stopBriefTimer();
    const { ws } = this;
    if (!ws) return;
    this.ws = null;
    ws.onopen = ws.onmessage = ws.onclose = null;
    ws.close(code, reason);
  }
}

function isPing(value: unknown): value is { type: 'ping'; request_id?: unknown } {
  return typeof value === 'object' && value !== null && 'type' in value && value.type === 'ping';
}
