import { Agent } from './agent/agent';
import type { Gateway } from './frame/gateway';
import { openAccounts } from './resources/accounts';
import { serveBilling } from './resources/billing';
import { Blobs, serveBlobs } from './resources/blobs';
import { serveDevices } from './resources/devices';
import { MessageQueue } from './resources/message-queue';
import { serveModels } from './resources/models';
import { serveNotifications } from './resources/notifications';
import { serveProjects } from './resources/projects';
import { servePrompts } from './resources/prompt-routes';
import { Prompts } from './resources/prompts';
import { serveSession } from './resources/session';
import { openSettings, serveSettings } from './resources/settings';
import { serveSignIn } from './resources/sign-in';
import { serveThreads } from './resources/thread-routes';
import { Threads } from './resources/threads';
import { serveTranscription } from './resources/transcription';
import { serveUsage } from './resources/usage';
import { serveWorkspaces } from './resources/workspace-routes';
import { Workspaces } from './resources/workspaces';

export type Resources = ReturnType<typeof serveResources>;

/** Every resource of the service, and what each needs of the others. */
export function serveResources(gateway: Gateway) {
  serveSignIn(gateway);
  const accounts = openAccounts(gateway);
  serveSession(gateway, accounts);
  serveBilling(gateway, accounts);
  const settings = openSettings(gateway);
  serveSettings(gateway, settings);
  serveModels(gateway);
  serveNotifications(gateway);
  const blobs = new Blobs(gateway);
  serveBlobs(gateway, blobs);
  serveTranscription(gateway);
  const devices = serveDevices(gateway);
  const projects = serveProjects(gateway);
  const threads = new Threads(gateway);
  const workspaces = new Workspaces(gateway, threads, projects);
  const prompts = new Prompts(gateway, threads);
  const queue = new MessageQueue(gateway.store, threads);
  const agent = new Agent(gateway.closing, threads, queue, devices, prompts);
  serveThreads(gateway, { blobs, threads, workspaces, projects, prompts, queue, agent });
  serveWorkspaces(gateway, workspaces, projects);
  servePrompts(gateway, prompts, workspaces, agent);
  serveUsage(gateway, threads.costs, settings);
  return { devices, projects, threads, workspaces, prompts, queue, agent };
}
