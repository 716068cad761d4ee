import { callListener } from '@vorn/client-core/store/call-listener';
import { isAbortError } from '@vorn/gateway-api/abort';
import { type Clock, systemClock } from '@vorn/gateway-api/clock';
import { NoReplyError } from '@vorn/gateway-api/reply-deadline';
import type { HttpCallRecord } from '@vorn/gateway-api/rest-client';
import { useEffect, useEffectEvent } from 'react';
import { createPacedCheck } from './paced-check';

/** What proxies answer while the gateway behind them is out of reach. */
const OUTAGE_STATUSES: ReadonlySet<number> = new Set([502, 503, 504]);
/** The gateway answers the same while the device is out of its reach. */
const DEVICE_OPERATION = /\/api\/devices\/[^/]+\/./;
/** Gives requests that failed just before the gateway's return the time to show it. */
const SETTLING_MS = 250;
/** Limits how long the return is kept quiet on a network that fails again and again. */
const MAX_PAUSE_MS = 30_000;
/** Limits how often connections are renewed while that doesn't help, as with a gateway that only answers sockets. */
const MAX_RENEWAL_PAUSE_MS = 300_000;

type Listener = () => void;

/**
 * Follows whether the gateway answers, over all requests and sockets of the window.
 *
 * Connections can die without being closed. The browser goes on sending requests over them, and has only six: once each
 * waits for an answer, no further request leaves. Sockets have connections of their own. So if one opens while requests
 * get no reply, `renewConnections` is called.
 */
export function createReachability(renewConnections: () => void, clock: Clock = systemClock) {
  const answerListeners = new Set<Listener>();
  const returnListeners = new Set<Listener>();
  let isOut = false;
  let repliedAt = Number.NEGATIVE_INFINITY;
  let openedAt = Number.NEGATIVE_INFINITY;

  const tell = (listeners: ReadonlySet<Listener>) => {
    for (const listener of [...listeners]) callListener(listener, undefined);
  };
  const subscribe = (listeners: Set<Listener>) => (listener: Listener) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  };
  const announceReturn = createPacedCheck(
    () => void clock.after(SETTLING_MS, () => tell(returnListeners)),
    MAX_PAUSE_MS,
    clock,
  );

  const renewal = createPacedCheck(
    () => {
      if (repliedAt > openedAt) return;
      openedAt = Number.NEGATIVE_INFINITY;
      renewConnections();
    },
    MAX_RENEWAL_PAUSE_MS,
    clock,
  );

  const hearAnswer = () => {
    if (isOut) announceReturn.request();
    isOut = false;
    tell(answerListeners);
  };
  const noteOutage = () => {
    isOut = true;
  };

  return {
    /** Call this when a socket has opened. */
    tellOfAnswer() {
      openedAt = clock.monotonicNow();
      hearAnswer();
    },
    /** Call this when the connection is lost. */
    noteOutage,
    /** Call this after each attempt at a request. */
    noteCall({ url, status, error, durationMs }: Pick<HttpCallRecord, 'url' | 'status' | 'error' | 'durationMs'>) {
      const now = clock.monotonicNow();
      if (status !== null) repliedAt = now;
      if (status !== null && !OUTAGE_STATUSES.has(status)) hearAnswer();
      else if (!isAbortError(error) && !(status !== null && DEVICE_OPERATION.test(url))) noteOutage();
      if (error instanceof NoReplyError && repliedAt < Math.min(openedAt, now - durationMs)) renewal.request();
    },
    /** Calls the listener for each answer to a request, and for each socket that opens. Returns what removes it. */
    onAnswer: subscribe(answerListeners),
    /** Calls the listener when the gateway answers again after an outage. Returns what removes it. */
    onReturn: subscribe(returnListeners),
  };
}

export const reachability = createReachability(() => desktopBridge.renewConnections());

/** Calls `retry` when the gateway answers again after an outage, as long as something is missing. */
export function useRetryOnReturn(isMissing: boolean, retry: () => void) {
  const onReturn = useEffectEvent(retry);
  useEffect(() => (isMissing ? reachability.onReturn(() => onReturn()) : undefined), [isMissing]);
}

/** Sends a request whenever `send` is another function, and again when the gateway answers after an outage. */
export function useRequest(send: () => void) {
  useEffect(send, [send]);
  useRetryOnReturn(true, send);
}
