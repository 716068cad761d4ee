/*
 * Offers the gateway's endpoint functions grouped by topic, without the connection argument that
 * they take first. One HTTP port is made from the window's settings and client, and `bound` fixes
 * it as the first argument of a module's functions, while `Bound` describes the same change to the
 * compiler.
 */
import { automations } from '@vorn/gateway-api/automations';
import { billing } from '@vorn/gateway-api/billing';
import { changelog } from '@vorn/gateway-api/changelog';
import { devices } from '@vorn/gateway-api/devices';
import { createHttpPort, type HttpPort } from '@vorn/gateway-api/http-port';
import { integrations } from '@vorn/gateway-api/integrations';
import { jobs } from '@vorn/gateway-api/jobs';
import { memoryNotes } from '@vorn/gateway-api/memory-notes';
import { models } from '@vorn/gateway-api/models';
import { notifications } from '@vorn/gateway-api/notifications';
import { projects } from '@vorn/gateway-api/projects';
import { threads } from '@vorn/gateway-api/threads';
import { triggers } from '@vorn/gateway-api/triggers';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { restClient, restConfig } from './rest';

/**
 * Members that don't take the port first get the key `never`, which drops them. For the others
 * `Args` is what follows the port: `(http, id: string) => R` becomes `(id: string) => R`.
 */
type Bound<Module> = {
  readonly [Name in keyof Module as Module[Name] extends (http: HttpPort, ...args: never[]) => unknown
    ? Name
    : never]: Module[Name] extends (http: HttpPort, ...args: infer Args) => infer Result
    ? (...args: Args) => Result
    : never;
};

const http = createHttpPort(restConfig, restClient);

/**
 * The functions are called with `this` as null, so they must not depend on their module object.
 * `Object.fromEntries` loses the names of the members, hence the cast.
 */
function bound<Module extends object>(module: Module): Bound<Module> {
  const functions = Object.entries(module).filter(([, member]) => typeof member === 'function');
  return Object.fromEntries(functions.map(([name, call]) => [name, call.bind(null, http)])) as Bound<Module>;
}

/** The gateway's endpoints for calls outside of a session. They use the window's own connection. */
export const api = {
  automations: bound(automations),
  billing: bound(billing),
  changelog: bound(changelog),
  devices: bound(devices),
  integrations: bound(integrations),
  jobs: bound(jobs),
  memoryNotes: bound(memoryNotes),
  models: bound(models),
  notifications: bound(notifications),
  projects: bound(projects),
  threads: bound(threads),
  triggers: bound(triggers),
  workspaces: bound(workspaces),
};
