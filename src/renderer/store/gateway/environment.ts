import { getDefaultEnvironment, type ServerEnvironment } from '@vorn/gateway-api/environments';

let environment = getDefaultEnvironment();

/** The gateway that this window talks to. */
export function getEnvironment(): ServerEnvironment {
  return environment;
}

/** Follows the user's setting. Requests and connections go to the new gateway from the next one on. */
export function setCachedEnvironment(chosen: ServerEnvironment) {
  environment = chosen;
}
