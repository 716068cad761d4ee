/*
 * Builds the gateway's resources once and hands the same instances to all that share them, so
 * that, for example, the agent and the thread routes work on the same threads. The order follows
 * the dependencies: a resource is created before the first call that takes it. Creating is kept
 * apart from running, as the agent and the schedule wait for `start` on the returned object.
 */
import { Agent } from './agent/agent';
import { Schedule } from './agent/schedule';
import { openAccounts } from './resources/accounts';
import { Automations, serveAutomations } from './resources/automations';
import { serveBilling } from './resources/billing';
import { Blobs, serveBlobs } from './resources/blobs';
import { serveBriefings } from './resources/briefing-routes';
import { Briefings } from './resources/briefings';
import { serveBugReports } from './resources/bug-reports';
import { serveChangelog } from './resources/changelog';
import { serveDeviceFiles } from './resources/device-files';
import { serveDevices } from './resources/device-routes';
import { Devices } from './resources/devices';
import { serveFeedback } from './resources/feedback';
import { Goals, serveGoals } from './resources/goals';
import { serveIntegrations } from './resources/integration-routes';
import { Integrations } from './resources/integrations';
import { Jobs, serveJobs } from './resources/jobs';
import { McpServers } from './resources/mcp-servers';
import { serveMemoryNotes } from './resources/memory-notes';
import { MessageQueue } from './resources/message-queue';
import { serveModels } from './resources/models';
import { serveNotifications } from './resources/notifications';
import { serveOccasions } from './resources/occasions';
import { serveProjects } from './resources/projects';
import { servePrompts } from './resources/prompt-routes';
import { Prompts } from './resources/prompts';
import { serveReferences } from './resources/references';
import { serveSession } from './resources/session';
import { openSettings, serveSettings } from './resources/settings';
import { serveSignIn } from './resources/sign-in';
import { serveThreads } from './resources/thread-routes';
import { Threads } from './resources/threads';
import { serveTranscription } from './resources/transcription';
import { serveTriggers, Triggers } from './resources/triggers';
import { serveUsage } from './resources/usage';
import { serveWorkspaces } from './resources/workspace-routes';
import { Workspaces } from './resources/workspaces';
import type { Gateway } from './server/gateway';

/**
 * Derived from the return value, so a resource added there appears in the type by itself.
 */
export type Resources = ReturnType<typeof serveResources>;

/** Opens all resources of the service, and gives each of them the others that it needs. */
export function serveResources(gateway: Gateway) {
  serveSignIn(gateway);
  // Session, billing, occasions and usage all receive these same accounts.
  const accounts = openAccounts(gateway);
  serveSession(gateway, accounts);
  serveBilling(gateway, accounts);
  const settings = openSettings(gateway);
  serveSettings(gateway, settings);
  const notifications = serveNotifications(gateway);
  const blobs = new Blobs(gateway);
  serveBlobs(gateway, blobs);
  serveTranscription(gateway);
  serveChangelog(gateway);
  serveBugReports(gateway);
  // The MCP servers are reached through the integrations; nothing else here gets hold of them.
  const integrations = new Integrations(gateway, new McpServers(gateway));
  serveIntegrations(gateway, integrations);
  serveReferences(gateway, integrations);
  const devices = new Devices(gateway);
  serveDevices(gateway, devices);
  serveDeviceFiles(gateway, devices);
  // Comes after the devices, because a project is given them, and before the workspaces, which
  // need the projects.
  const projects = serveProjects(gateway, devices);
  // Most of what follows takes the threads, so they have to exist by this point.
  const threads = new Threads(gateway);
  const workspaces = new Workspaces(gateway, threads, projects);
  const prompts = new Prompts(gateway, threads);
  const queue = new MessageQueue(gateway, threads);
  const goals = new Goals(gateway, threads);
  const triggers = new Triggers(gateway, threads);
  const automations = new Automations(gateway, threads);
  // Jobs get the triggers and automations themselves, not copies, and must therefore come after
  // both.
  const jobs = new Jobs(gateway, threads, triggers, automations);
  const briefings = new Briefings(gateway, threads, integrations);
  serveBriefings(gateway, briefings);
  serveOccasions(gateway, { accounts, settings, integrations, threads, workspaces, jobs, briefings });
  // What the agent and the schedule both work with. It is also spread into the result, so an entry
  // added here becomes visible to callers of this function.
  const work = {
    gateway,
    blobs,
    threads,
    devices,
    projects,
    prompts,
    goals,
    triggers,
    automations,
    jobs,
    integrations,
    briefings,
  };
  // The queue is passed separately: the schedule doesn't get it, and neither do callers of this
  // function.
  const agent = new Agent(work, queue);
  const schedule = new Schedule(work);
  // Has to wait for the agent, which the routes for threads and prompts are given.
  serveThreads(gateway, { blobs, threads, workspaces, projects, prompts, queue, agent });
  serveWorkspaces(gateway, workspaces, projects);
  servePrompts(gateway, prompts, workspaces, agent);
  serveGoals(gateway, goals, threads);
  serveTriggers(gateway, triggers);
  serveAutomations(gateway, automations);
  serveJobs(gateway, jobs);
  const memoryNotes = serveMemoryNotes(gateway, projects);
  // Usage comes before the models, because they take the check that it returns.
  const isUsedUp = serveUsage(gateway, threads, accounts, settings);
  serveModels(gateway, isUsedUp);
  serveFeedback(gateway, threads);
  // The agent and the schedule are left out and can be reached through `start` alone.
  return {
    ...work,
    settings,
    notifications,
    workspaces,
    memoryNotes,
    /** Starts the agent and the schedule, which continue from the present state. */
    start() {
      // To be called once the state is ready, since both pick up from what they find there.
      agent.start();
      schedule.start();
    },
  };
}
