import type { Gateway } from './frame/gateway';
import { serveSession } from './resources/session';
import { serveSignIn } from './resources/sign-in';
import { serveThreads } from './resources/threads';

/** Every resource of the service, and what each needs of the others. */
export function serveResources(gateway: Gateway) {
  serveSignIn(gateway);
  serveSession(gateway);
  serveThreads(gateway);
}
