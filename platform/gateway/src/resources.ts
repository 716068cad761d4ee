import { Agent } from './agent/agent';
import type { Gateway } from './frame/gateway';
import { serveDevices } from './resources/devices';
import { MessageQueue } from './resources/message-queue';
import { serveNotifications } from './resources/notifications';
import { serveSession } from './resources/session';
import { serveSignIn } from './resources/sign-in';
import { serveThreads } from './resources/thread-routes';
import { Threads } from './resources/threads';

/** Every resource of the service, and what each needs of the others. */
export function serveResources(gateway: Gateway) {
  serveSignIn(gateway);
  serveSession(gateway);
  serveNotifications(gateway);
  const devices = serveDevices(gateway);
  const threads = new Threads(gateway);
  const queue = new MessageQueue(gateway.store, threads.feeds);
  const agent = new Agent(gateway.closing, threads, queue, devices);
  serveThreads(gateway, threads, queue, agent);
}
