import { getDefaultEnvironment, type ServerEnvironment } from '@vorn/gateway-api/environments';

let environment = getDefaultEnvironment();

/** The gateway that this window talks to. */
export function getEnvironment(): ServerEnvironment {
  return environment;
}

/** Takes over the user's setting. Later requests and connections go to the new gateway. */
export function setCachedEnvironment(chosen: ServerEnvironment) {
  environment = chosen;
}
