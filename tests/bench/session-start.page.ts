import { setLocalGatewayPort } from '@vorn/gateway-api/environments';
import { threads } from '@vorn/gateway-api/threads';
import { createSessionHttp } from '@vorn/renderer/store/gateway/rest';
import { credential } from '@vorn/renderer/store/gateway/session-credential';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { median } from './bench-row';

const RUNS = 9;

/** Returns the milliseconds for fetching all threads, and from the start of a session until its store has them. */
export default async function measure({ port, token }: { port: number; token: string }) {
  Object.assign(globalThis, { desktopBridge: { getDeviceId: async () => null, onPowerResume: () => () => {} } });
  setLocalGatewayPort(port);
  credential.adopt(token);

  const times: { list: number; session: number }[] = [];
  for (let run = 0; run < RUNS; run++) times.push({ list: await timeList(), session: await timeSession() });
  return { list: median(times.map(({ list }) => list)), session: median(times.map(({ session }) => session)) };
}

async function timeList() {
  const http = createSessionHttp(() => false);
  globalThis.gc?.(); // so that garbage of earlier runs isn't collected in this one
  const start = performance.now();
  await threads.listAll(http);
  return performance.now() - start;
}

async function timeSession() {
  globalThis.gc?.();
  const start = performance.now();
  const { store, resume, boot } = startSession();
  const isListed = new Promise<void>((resolve) => {
    store.subscribe(({ threadsSynced }) => threadsSynced && resolve());
  });
  resume();
  const isBooted = boot();
  await isListed;
  const time = performance.now() - start;
  endSession();
  await isBooted; // waits until no request is open any more
  return time;
}
