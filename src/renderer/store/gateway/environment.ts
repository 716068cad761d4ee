import { getDefaultEnvironment, type ServerEnvironment } from '@vorn/gateway-api/environments';
import { createStore } from 'zustand/vanilla';

const environment = createStore<ServerEnvironment>(() => getDefaultEnvironment());

/** The gateway that this window talks to. */
export const getEnvironment = environment.getState;

/** Calls the listener when the window goes to another gateway. Returns a function that removes it. */
export const onEnvironmentChange = (listener: () => void): (() => void) => environment.subscribe(listener);

/** Takes over the user's setting. Later requests and connections go to the new gateway. */
export function setCachedEnvironment(chosen: ServerEnvironment) {
  environment.setState(chosen, true);
}
