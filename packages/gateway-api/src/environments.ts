import { apiPath } from './api-path';

/** The gateways that a client can talk to; the values are those of the user's setting. */
export const ServerEnvironment = { Local: 'local', Dev: 'dev', Production: 'production' } as const;
export type ServerEnvironment = (typeof ServerEnvironment)[keyof typeof ServerEnvironment];

/** Origins, without a path or a trailing "/". */
export const serverEnvironmentConfig: Record<ServerEnvironment, { httpURL: string; wsBaseURL: string }> = {
  local: originsOf('http://127.0.0.1:8080'),
  dev: originsOf(__DEVELOPMENT_GATEWAY__),
  production: originsOf(__PRODUCTION_GATEWAY__),
};

/** Called once at start, on both sides of the bridge, when the local gateway listens on another port. */
export function setLocalGatewayPort(port: number) {
  serverEnvironmentConfig.local = originsOf(`http://127.0.0.1:${port}`);
}

function originsOf(httpURL: string) {
  return { httpURL, wsBaseURL: httpURL.replace(/^http/, 'ws') };
}

/** Returns the gateways that the user can choose. A release build has only the production gateway. */
export function getReachableEnvironments(releaseBuild = __VORN_RELEASE_BUILD__): ServerEnvironment[] {
  return releaseBuild ? [ServerEnvironment.Production] : Object.values(ServerEnvironment);
}

export function getDefaultEnvironment(releaseBuild = __VORN_RELEASE_BUILD__): ServerEnvironment {
  return releaseBuild ? ServerEnvironment.Production : ServerEnvironment.Local;
}

export function httpURL(environment: ServerEnvironment) {
  return serverEnvironmentConfig[environment].httpURL;
}

export function wsBaseURL(environment: ServerEnvironment) {
  return serverEnvironmentConfig[environment].wsBaseURL;
}

export function notificationWSURL(environment: ServerEnvironment) {
  return `${wsBaseURL(environment)}/ws/notifications`;
}

export function threadFeedWSURL(environment: ServerEnvironment, threadId: string) {
  return wsBaseURL(environment) + apiPath`/ws/tasks/${threadId}`;
}
