import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import type { HttpMethod } from '@vorn/gateway-api/rest-client';
import type { StorePorts } from './store-context';
import type { VornStoreEvents } from './store-events';
import type { StoreModules } from './store-modules';
import { createVornStore } from './vorn-store';

export interface GatewayCall {
  method: HttpMethod;
  path: string;
  body?: unknown;
}

type StoreEvent = {
  [Name in keyof VornStoreEvents]: { name: Name } & VornStoreEvents[Name];
}[keyof VornStoreEvents];

/**
 * For tests: a store whose gateway is the function `answer` (an error that it throws fails the call, a promise makes it
 * wait), and what it did to the world outside.
 */
export function createTestStore({
  answer = () => ({}),
  ports,
  modules,
}: {
  answer?: (call: GatewayCall) => unknown;
  ports?: Partial<StorePorts>;
  modules?: Partial<StoreModules>;
} = {}) {
  const clock = createDrivenClock();
  const calls: GatewayCall[] = [];
  const errors: { label: string; error: unknown }[] = [];
  const events: StoreEvent[] = [];

  const http: HttpPort = {
    async json(method, path, body) {
      const call = { method, path, ...(body !== undefined && { body: JSON.parse(JSON.stringify(body)) }) };
      calls.push(call);
      return answer(call);
    },
    async *stream(path) {
      const call: GatewayCall = { method: 'GET', path };
      calls.push(call);
      yield* (await answer(call)) as Iterable<Uint8Array>;
    },
  };
  const store = createVornStore(
    {
      http,
      onHttpError: (label, error) => errors.push({ label, error }),
      policyBricks: { noteBuildFloor() {} },
      getDeviceId: async () => null,
      clock,
      ...ports,
    },
    { modules },
  );
  const emit = store.events.emit.bind(store.events);
  store.events.emit = (name, payload) => {
    events.push({ name, ...payload } as unknown as StoreEvent);
    emit(name, payload);
  };
  return { store, http, clock, calls, errors, events };
}

/**
 * For tests: a store whose gateway answers each call when the test does, with the function that has the call's number; an
 * error fails the call.
 */
export function createWaitingStore(ports?: Partial<StorePorts>) {
  const answers: ((reply: unknown) => Promise<void>)[] = [];
  const answer = () =>
    new Promise((resolve) => {
      answers.push(async (reply) => {
        resolve(reply instanceof Error ? Promise.reject(reply) : reply);
        await new Promise((settled) => setTimeout(settled));
      });
    });
  return { ...createTestStore({ answer, ports }), answers };
}
